import { Module } from '@nestjs/common';
import { WorkbenchAuthModule } from '../workbench-auth/workbench-auth.module';
import { SkillsHubController } from './skills-hub.controller';
import { SkillsHubService } from './skills-hub.service';

@Module({
  imports: [WorkbenchAuthModule],
  controllers: [SkillsHubController],
  providers: [SkillsHubService],
  exports: [SkillsHubService],
})
export class SkillsHubModule {}
