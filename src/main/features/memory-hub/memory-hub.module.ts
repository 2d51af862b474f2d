import { Module } from '@nestjs/common';
import { ActivityModule } from '../activity/activity.module';
import { WorkbenchAuthModule } from '../workbench-auth/workbench-auth.module';
import { MemoryHubController } from './memory-hub.controller';
import { MemoryHubService } from './memory-hub.service';

@Module({
  imports: [WorkbenchAuthModule, ActivityModule],
  controllers: [MemoryHubController],
  providers: [MemoryHubService],
  exports: [MemoryHubService],
})
export class MemoryHubModule {}
