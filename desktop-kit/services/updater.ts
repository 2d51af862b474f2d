import { Inject, Injectable } from '@nestjs/common';
import type { UpdaterState } from '@shared/desktop-kit-types';
import { DesktopRuntimeEnvironment } from './runtime-environment';

/** The updater of a build that runs from its own folder: it reports that it can't update itself. */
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
