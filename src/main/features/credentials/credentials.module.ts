import { DesktopRuntimeEnvironment } from '@desktop-kit/services/runtime-environment';
import { COOKIE_JAR_STORE } from '@desktop-kit/services/session';
import { Global, Module } from '@nestjs/common';
import { CookieJarFiles } from './cookie-jar-files';
import { CredentialsController } from './credentials.controller';
import { CredentialsService } from './credentials.service';
import { credentialsFilePath } from './credentials.store';

/** Provides the cookie store for desktop-kit's sessions. */
@Global()
@Module({
  providers: [
    {
      provide: COOKIE_JAR_STORE,
      inject: [{ token: DesktopRuntimeEnvironment, optional: true }],
      useFactory: (environment?: DesktopRuntimeEnvironment) =>
        new CookieJarFiles(credentialsFilePath(environment?.userDataPath)),
    },
  ],
  exports: [COOKIE_JAR_STORE],
})
class CookieJarModule {}

@Module({
  imports: [CookieJarModule],
  controllers: [CredentialsController],
  providers: [CredentialsService],
  exports: [CredentialsService],
})
export class CredentialsModule {}
