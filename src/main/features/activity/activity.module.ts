import { Module } from '@nestjs/common';
import { WorkbenchAuthModule } from '../workbench-auth/workbench-auth.module';
import { ActivityController } from './activity.controller';
import { ActivityService } from './activity.service';
import { KnownSessions } from './server/known-sessions';

@Module({
  imports: [WorkbenchAuthModule],
  controllers: [ActivityController],
  providers: [ActivityService, KnownSessions],
  exports: [ActivityService, KnownSessions],
})
export class ActivityModule {}
