import { Controller, IpcHandle } from '@desktop-kit/ipc/controller';
import { Inject } from '@nestjs/common';
import type { ConnectionTestRequest } from '@shared/connections';
import type { RouteHandlers } from '@shared/ipc-routes';
import { booleanField, type Fields, fieldsOf, textField } from '@shared/untyped-input';
import { CredentialsService } from './credentials.service';
import { readHeaderEntries } from './credentials.store';

@Controller('credentials')
export class CredentialsController implements RouteHandlers<'credentials'> {
  constructor(@Inject(CredentialsService) private readonly credentials: CredentialsService) {}

  @IpcHandle('get-state')
  getState() {
    return this.credentials.getState();
  }

  @IpcHandle('test-connection')
  testConnection(input: unknown) {
    return this.credentials.testConnection(connectionOf(fieldsOf(input)));
  }

  @IpcHandle('save-and-connect')
  async saveAndConnect(input: unknown) {
    const fields = fieldsOf(input);
    const connection = connectionOf(fields);
    const test = await this.credentials.testConnection(connection);
    const { message } = test;
    if (!test.ok) return { ok: false, message, state: await this.credentials.getState() };
    const { state } = await this.credentials.saveProfile(
      {
        ...connection,
        activate: booleanField(fields, 'activate') !== false,
        agentId: textField(fields, 'agentId'),
        name: textField(fields, 'name'),
      },
      test,
    );
    return { ok: true, message, state };
  }

  @IpcHandle('activate-profile')
  activateProfile(input: unknown) {
    return this.credentials.activateProfile(profileIdOf(input));
  }

  @IpcHandle('delete-profile')
  deleteProfile(input: unknown) {
    return this.credentials.deleteProfile(profileIdOf(input));
  }

  @IpcHandle('import-local')
  importLocal(input: unknown) {
    return this.credentials.importLocalConfig({ testOnly: booleanField(fieldsOf(input), 'testOnly') });
  }
}

function connectionOf(fields: Fields): ConnectionTestRequest {
  return {
    id: textField(fields, 'id'),
    baseUrl: textField(fields, 'baseUrl') ?? '',
    apiKey: textField(fields, 'apiKey') ?? '',
    extraHeaders: Array.isArray(fields.extraHeaders) ? readHeaderEntries(fields.extraHeaders) : undefined,
  };
}

function profileIdOf(input: unknown): string {
  return textField(fieldsOf(input), 'profileId') ?? '';
}
