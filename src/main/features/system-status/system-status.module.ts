import { Module } from '@nestjs/common';
import { SystemStatusService } from './system-status.service';

@Module({
  providers: [SystemStatusService],
})
export class SystemStatusModule {}
