import { Controller, IpcHandle, IpcStream } from '@desktop-kit/ipc/controller';
import { watchLateAnswers } from '@main/shared/wait-budget';
import { Inject } from '@nestjs/common';
import type { CloudWatchChange, ScopeSelection } from '@shared/connections';
import type { RouteHandlers, StreamSink } from '@shared/ipc-routes';
import type { ProxyFetchRequest, ProxyStreamFrame } from '@shared/proxy';
import { booleanField, type Fields, fieldsOf, numberField, textField } from '@shared/untyped-input';
import type { ServerRequestOptions } from './server-request-options';
import { WorkbenchAuthService } from './workbench-auth.service';

@Controller('workbench')
export class WorkbenchAuthController implements RouteHandlers<'workbench'> {
  constructor(@Inject(WorkbenchAuthService) private readonly workbench: WorkbenchAuthService) {}

  @IpcHandle('get-email-session')
  getEmailSession() {
    return this.workbench.getEmailSession();
  }

  @IpcHandle('report-activity')
  reportActivity() {
    return this.workbench.reportSessionActivity();
  }

  @IpcHandle('login-email')
  loginEmail(input: unknown) {
    const fields = fieldsOf(input);
    const remembers = booleanField(fields, 'rememberPassword') === true;
    const options = { activate: booleanField(fields, 'activate') };
    return this.workbench.loginWithEmail(
      textOf(input, 'email'),
      textOf(input, 'password'),
      remembers,
      options,
    );
  }

  @IpcHandle('clear-saved-password')
  clearSavedPassword(input: unknown) {
    return this.workbench.clearSavedPassword(textOf(input, 'profileId'));
  }

  @IpcHandle('request-password-reset')
  requestPasswordReset(input: unknown) {
    return this.workbench.requestPasswordReset(textOf(input, 'email'));
  }

  @IpcHandle('logout')
  logout() {
    return this.workbench.logout();
  }

  @IpcHandle('switch-connection')
  switchConnection(input: unknown) {
    const testOnly = booleanField(fieldsOf(input), 'testOnly');
    return this.workbench.switchConnection(textOf(input, 'profileId'), { testOnly });
  }

  @IpcHandle('remove-connection')
  removeConnection(input: unknown) {
    return this.workbench.removeConnection(textOf(input, 'profileId'));
  }

  @IpcHandle('disconnect')
  disconnect() {
    return this.workbench.disconnectActive();
  }

  @IpcHandle('get-snapshot')
  getSnapshot() {
    return this.workbench.getWorkspaceSnapshot();
  }

  @IpcHandle('get-target-key')
  async getTargetKey() {
    return (await this.workbench.getActiveSyncTarget()).targetKey;
  }

  @IpcHandle('select-scope')
  selectScope(input: unknown) {
    return this.workbench.selectScope(scopeOf(input));
  }

  @IpcHandle('proxy-fetch')
  proxyFetch(input: unknown, signal: AbortSignal) {
    return this.workbench.proxyFetchForPage(proxyRequestOf(fieldsOf(input)), signal);
  }

  @IpcStream('proxy-fetch-stream')
  proxyFetchStream(input: unknown, sink: StreamSink<ProxyStreamFrame>) {
    return this.workbench.proxyFetchStream(proxyRequestOf(fieldsOf(input)), sink);
  }

  @IpcHandle('agent-connect-context')
  agentConnectContext() {
    return this.workbench.resolveCurrentApiKeyForAgent();
  }

  @IpcStream('late-answers')
  lateAnswers(_input: unknown, sink: StreamSink<null>) {
    return watchLateAnswers(() => sink.next(null));
  }

  @IpcStream('account-changes')
  accountChanges(_input: unknown, sink: StreamSink<null>) {
    return this.workbench.watchAccounts(() => sink.next(null));
  }

  @IpcHandle('list-dir')
  listDir(input: unknown) {
    return this.workbench.listDir(textField(fieldsOf(input), 'uri'));
  }

  @IpcHandle('read-file')
  readFile(input: unknown) {
    return this.workbench.readFile(textOf(input, 'uri'));
  }

  @IpcHandle('search')
  search(input: unknown) {
    return this.workbench.searchContext(textOf(input, 'query'));
  }

  @IpcHandle('create-directory')
  createDirectory(input: unknown) {
    return this.workbench.createDirectory(textOf(input, 'uri'), targetOf(input));
  }

  @IpcHandle('upload-temp-file')
  uploadTempFile(input: unknown, signal?: AbortSignal) {
    return this.workbench.uploadTempFile(uploadOf(input), { ...targetOf(input), signal });
  }

  @IpcHandle('add-resource')
  addResource(input: unknown) {
    const fields = fieldsOf(input);
    return this.workbench.addResource(
      {
        parent: textOf(input, 'parent', 'halvet://resources/'),
        createParent: booleanField(fields, 'createParent'),
        directlyUploadMedia: booleanField(fields, 'directlyUploadMedia'),
        path: textField(fields, 'path'),
        args: fields.args,
        tempFileId: textField(fields, 'tempFileId'),
      },
      targetOf(input),
    );
  }

  @IpcHandle('get-task-status')
  getTaskStatus(input: unknown) {
    return this.workbench.getTaskStatus(textOf(input, 'taskId'), targetOf(input));
  }

  @IpcHandle('validate-skill')
  validateSkill(input: unknown) {
    return this.workbench.validateSkill(textOf(input, 'data'));
  }

  @IpcHandle('install-skill')
  installSkill(input: unknown) {
    const fields = fieldsOf(input);
    return this.workbench.installSkill(
      {
        data: textField(fields, 'data'),
        targetUri: textField(fields, 'targetUri'),
        tempFileId: textField(fields, 'tempFileId'),
      },
      targetOf(input),
    );
  }

  @IpcHandle('list-cloud-watches')
  listCloudWatches() {
    return this.workbench.listCloudWatches();
  }

  @IpcHandle('change-cloud-watch')
  changeCloudWatch(input: unknown) {
    return this.workbench.changeCloudWatch(watchChangeOf(fieldsOf(input)));
  }

  @IpcHandle('open-cloud-connector')
  openCloudConnector(input: unknown) {
    return this.workbench.openCloudConnectorInBrowser(textOf(input, 'mode', 'merrow-doc'));
  }
}

function textOf(input: unknown, name: string, absent = ''): string {
  return textField(fieldsOf(input), name) ?? absent;
}

function targetOf(input: unknown): ServerRequestOptions {
  return { targetKey: textField(fieldsOf(input), 'targetKey') };
}

function uploadOf(input: unknown): File {
  const { bodyFile } = fieldsOf(input);
  if (bodyFile instanceof File) return bodyFile;
  const content = Buffer.from(textOf(input, 'contentBase64'), 'base64');
  return new File([content], textOf(input, 'fileName', 'upload.bin'), { type: textOf(input, 'mimeType') });
}

function proxyRequestOf(fields: Fields): ProxyFetchRequest {
  const headers = Object.entries(fieldsOf(fields.headers)).filter(
    (entry): entry is [string, string] => typeof entry[1] === 'string',
  );
  return {
    method: textField(fields, 'method') ?? 'GET',
    path: textField(fields, 'path') ?? '/',
    headers: Object.fromEntries(headers),
    body: textField(fields, 'body'),
    bodyBase64: textField(fields, 'bodyBase64'),
    bodyFile: fields.bodyFile instanceof Blob ? fields.bodyFile : undefined,
    targetKey: textField(fields, 'targetKey'),
  };
}

function scopeOf(input: unknown): ScopeSelection {
  return {
    libraryId: textOf(input, 'libraryId'),
    libraryName: textOf(input, 'libraryName'),
    spaceId: textOf(input, 'spaceId'),
    spaceName: textOf(input, 'spaceName'),
    userId: textOf(input, 'userId'),
    userName: textOf(input, 'userName'),
  };
}

function watchChangeOf(fields: Fields): CloudWatchChange {
  return {
    type: fields.type === 'update' || fields.type === 'delete' ? fields.type : 'trigger',
    id: textField(fields, 'id') ?? '',
    active: booleanField(fields, 'active'),
    interval: numberField(fields, 'interval'),
  };
}
