import { Module } from '@nestjs/common';
import { WorkbenchAuthModule } from '../workbench-auth/workbench-auth.module';
import { MemoryHubService } from './memory-hub.service';

@Module({
  imports: [WorkbenchAuthModule],
  providers: [MemoryHubService],
  exports: [MemoryHubService],
})
export class MemoryHubModule {}
