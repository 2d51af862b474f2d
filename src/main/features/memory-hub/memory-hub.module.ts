import { Module } from '@nestjs/common';
import { WorkbenchAuthModule } from '../workbench-auth/workbench-auth.module';
import { MemoryHubController } from './memory-hub.controller';
import { MemoryHubService } from './memory-hub.service';

@Module({
  imports: [WorkbenchAuthModule],
  controllers: [MemoryHubController],
  providers: [MemoryHubService],
  exports: [MemoryHubService],
})
export class MemoryHubModule {}
