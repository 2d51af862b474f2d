import { Module } from '@nestjs/common';
import { CredentialsModule } from '../credentials/credentials.module';
import { WorkbenchAuthController } from './workbench-auth.controller';
import { WorkbenchAuthService } from './workbench-auth.service';

@Module({
  imports: [CredentialsModule],
  controllers: [WorkbenchAuthController],
  providers: [WorkbenchAuthService],
  exports: [WorkbenchAuthService],
})
export class WorkbenchAuthModule {}
