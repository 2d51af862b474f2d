import { Module } from '@nestjs/common';
import { CredentialsModule } from '../credentials/credentials.module';
import { WorkbenchAuthModule } from '../workbench-auth/workbench-auth.module';
import { AgentAccessService } from './agent-access.service';

@Module({
  imports: [CredentialsModule, WorkbenchAuthModule],
  providers: [AgentAccessService],
  exports: [AgentAccessService],
})
export class AgentAccessModule {}
