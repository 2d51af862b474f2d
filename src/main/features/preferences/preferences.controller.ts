import { Controller, IpcHandle } from '@desktop-kit/ipc/controller';
import { Inject } from '@nestjs/common';
import type { RouteHandlers } from '@shared/ipc-routes';
import { fieldsOf, textField } from '@shared/untyped-input';
import { PreferencesService } from './preferences.service';

@Controller('preferences')
export class PreferencesController implements RouteHandlers<'preferences'> {
  constructor(@Inject(PreferencesService) private readonly preferences: PreferencesService) {}

  @IpcHandle('get') get() {
    return this.preferences.get();
  }

  @IpcHandle('update') update(input: unknown) {
    return this.preferences.update(input);
  }

  @IpcHandle('open-external') openExternal(input: unknown) {
    const url = textField(fieldsOf(input), 'url');
    if (!url) throw new Error('Missing URL');
    return this.preferences.openExternal(url);
  }

  @IpcHandle('release-downloads') releaseDownloads() {
    return this.preferences.getReleaseDownloads();
  }
}
