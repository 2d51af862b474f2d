import type { UpdaterState } from '@shared/kit-records';

export class JorvekUpdaterService {
  getState(): UpdaterState {
    throw new Error('not ready');
  }
}
