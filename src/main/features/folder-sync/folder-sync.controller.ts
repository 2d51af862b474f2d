import { Controller, IpcHandle, IpcStream } from '@desktop-kit/ipc/controller';
import { Inject } from '@nestjs/common';
import type { FolderSyncState } from '@shared/folder-sync';
import type { RouteHandlers, StreamSink } from '@shared/ipc-routes';
import { booleanField, fieldsOf, textField } from '@shared/untyped-input';
import { FolderSyncService } from './folder-sync.service';

@Controller('folder-sync')
export class FolderSyncController implements RouteHandlers<'folder-sync'> {
  constructor(@Inject(FolderSyncService) private readonly folders: FolderSyncService) {}

  @IpcHandle('get-state')
  getState() {
    return this.folders.getState();
  }

  @IpcHandle('pick-folder')
  pickFolder() {
    return this.folders.pickLocalFolder();
  }

  @IpcHandle('add-rule')
  addRule(input: unknown) {
    const fields = fieldsOf(input);
    return this.folders.addRule({
      localPath: textField(fields, 'localPath') ?? '',
      syncImmediately: booleanField(fields, 'syncImmediately'),
      targetUri: textField(fields, 'targetUri'),
    });
  }

  @IpcHandle('toggle-rule')
  toggleRule(input: unknown) {
    const fields = fieldsOf(input);
    return this.folders.toggleRule(textField(fields, 'id') ?? '', Boolean(fields.enabled));
  }

  @IpcHandle('sync-now')
  syncNow(input: unknown) {
    return this.folders.syncRuleNow(textField(fieldsOf(input), 'id') ?? '');
  }

  @IpcHandle('replace-conflicts')
  replaceConflicts(input: unknown) {
    const id = textField(fieldsOf(input), 'id') ?? '';
    return this.folders.syncRuleNow(id, { isSilent: false, settlesFor: 'folder' });
  }

  @IpcHandle('keep-server-files')
  keepServerFiles(input: unknown) {
    const id = textField(fieldsOf(input), 'id') ?? '';
    return this.folders.syncRuleNow(id, { isSilent: false, settlesFor: 'server' });
  }

  @IpcHandle('take-over-rule')
  takeOverRule(input: unknown) {
    return this.folders.takeOverRule(textField(fieldsOf(input), 'id') ?? '');
  }

  @IpcHandle('remove-rule')
  removeRule(input: unknown) {
    return this.folders.removeRule(textField(fieldsOf(input), 'id') ?? '');
  }

  @IpcHandle('open-folder')
  openFolder(input: unknown) {
    return this.folders.openLocalFolder(textField(fieldsOf(input), 'localPath') ?? '');
  }

  @IpcStream('watch')
  watch(_input: unknown, sink: StreamSink<FolderSyncState>) {
    return this.folders.subscribe((state) => sink.next(state));
  }
}
