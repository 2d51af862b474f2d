import { Module } from '@nestjs/common';
import { WorkbenchAuthModule } from '../workbench-auth/workbench-auth.module';
import { FolderSyncService } from './folder-sync.service';

@Module({
  imports: [WorkbenchAuthModule],
  providers: [FolderSyncService],
  exports: [FolderSyncService],
})
export class FolderSyncModule {}
