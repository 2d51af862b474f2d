import { Module } from '@nestjs/common';
import { CredentialsModule } from '../credentials/credentials.module';
import { WorkbenchAuthModule } from '../workbench-auth/workbench-auth.module';
import { AgentAccessController } from './agent-access.controller';
import { AgentAccessService } from './agent-access.service';

@Module({
  imports: [CredentialsModule, WorkbenchAuthModule],
  controllers: [AgentAccessController],
  providers: [AgentAccessService],
  exports: [AgentAccessService],
})
export class AgentAccessModule {}
