import { fieldsOf, isRecord, textField } from '@shared/untyped-input';
import { proxyJson } from '../../server-requests/proxy-requests';
import { messageOf } from '../flow/message-of';
import type { RemoteImportRequest } from './build-remote-import-request';

export type RemoteImportResult =
  { ok: true; rootUri?: string; status?: string; taskId?: string } | { ok: false; error: string };

/** Never throws. The error is empty if the failure came without a text. */
export async function submitRemoteImport(body: RemoteImportRequest): Promise<RemoteImportResult> {
  try {
    const reply = await proxyJson('/api/v1/resources', { method: 'POST', body });
    if (!isRecord(reply)) return { ok: false, error: '' };
    const result = fieldsOf(reply.result);
    const error =
      textField(reply, 'error') || textField(fieldsOf(reply.error), 'message') || textField(result, 'error');
    if (error) return { ok: false, error };
    const field = (name: string) => textField(result, name) || textField(reply, name);
    return { ok: true, rootUri: field('root_uri'), status: field('status'), taskId: field('task_id') };
  } catch (error) {
    return { ok: false, error: messageOf(error) };
  }
}
