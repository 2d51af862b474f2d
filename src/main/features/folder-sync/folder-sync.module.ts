import { Module } from '@nestjs/common';
import { WorkbenchAuthModule } from '../workbench-auth/workbench-auth.module';
import { FolderSyncController } from './folder-sync.controller';
import { FolderSyncService } from './folder-sync.service';

@Module({
  imports: [WorkbenchAuthModule],
  controllers: [FolderSyncController],
  providers: [FolderSyncService],
  exports: [FolderSyncService],
})
export class FolderSyncModule {}
