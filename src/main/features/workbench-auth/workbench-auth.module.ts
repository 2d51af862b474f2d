import { Module } from '@nestjs/common';
import { CredentialsModule } from '../credentials/credentials.module';
import { WorkbenchAuthService } from './workbench-auth.service';

@Module({
  imports: [CredentialsModule],
  providers: [WorkbenchAuthService],
  exports: [WorkbenchAuthService],
})
export class WorkbenchAuthModule {}
