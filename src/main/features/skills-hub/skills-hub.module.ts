import { Module } from '@nestjs/common';
import { WorkbenchAuthModule } from '../workbench-auth/workbench-auth.module';
import { SkillsHubService } from './skills-hub.service';

@Module({
  imports: [WorkbenchAuthModule],
  providers: [SkillsHubService],
  exports: [SkillsHubService],
})
export class SkillsHubModule {}
