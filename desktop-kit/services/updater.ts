import { Inject, Injectable } from '@nestjs/common';
import type { UpdaterState } from '@shared/kit-records';
import { DesktopRuntimeEnvironment } from './runtime-environment';

/** Tells the truth about a build that runs from its own folder and can't replace itself. */
@Injectable()
export class JorvekUpdaterService {
  constructor(@Inject(DesktopRuntimeEnvironment) private readonly environment: DesktopRuntimeEnvironment) {}

  getState(): UpdaterState {
    return {
      branch: '',
      buildId: '',
      currentVersion: this.environment.version,
      downloadProgress: 0,
      errorMessage: '',
      forceUpdate: false,
      latestVersion: null,
      projectId: '',
      releaseNotes: '',
      rollback: false,
      status: 'unsupported',
      supported: false,
    };
  }
}
