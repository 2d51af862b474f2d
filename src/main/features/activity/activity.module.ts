import { Module } from '@nestjs/common';
import { WorkbenchAuthModule } from '../workbench-auth/workbench-auth.module';
import { ActivityService } from './activity.service';

@Module({
  imports: [WorkbenchAuthModule],
  providers: [ActivityService],
  exports: [ActivityService],
})
export class ActivityModule {}
