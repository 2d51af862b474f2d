import { ApiPathBuilders } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { post } from './requests';
import { filledText, requireRecord } from './response-fields';

interface SessionCommit {
  /** "accepted", or "skipped" when the session has no new messages. */
  status?: string;
  taskId?: string;
  reason?: string;
}

/** Archives a session's messages and has the server extract memories from them, in a task. */
export async function commitSession(
  client: KxClient,
  sessionId: string,
  options?: RequestOptions,
): Promise<SessionCommit> {
  const answer = await post(client, ApiPathBuilders.sessionCommit(sessionId), {}, options);
  const { status, task_id, reason } = requireRecord(answer, 'confirmation');
  return { status: filledText(status), taskId: filledText(task_id), reason: filledText(reason) };
}
