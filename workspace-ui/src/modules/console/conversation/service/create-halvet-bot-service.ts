import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { ApiPathBuilders, ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { clientWithin } from '@workspace-ui/monitoring/instrument-client';
import { buildBotChatRequest } from './bot-chat-request';
import type { BotSessionSummary, HalvetBotService } from './bot-service';
import { isStoredLately, loadSessionMessages } from './load-session-messages';
import { parseBotStream } from './parse-bot-stream';
import { abortable, withTimeLimit } from './request-limits';
import { commitChatSession, findSessionCommitTask } from './session-commit';
import type { SendRequest } from './session-record';
import { toStoredMessage } from './stored-messages';

/** Long enough for a large archive on a slow line. */
const READ_LIMIT_MS = 60_000;

export function createHalvetBotService(client: KxClient, options: RequestOptions = {}): HalvetBotService {
  const sender =
    (signal: AbortSignal): SendRequest =>
    (request) =>
      abortable(signal, client.request({ ...request, options: { ...options, signal } }));

  return {
    async *stream(draft, signal) {
      const request = { method: 'POST', path: ApiPaths.botChatStream, body: buildBotChatRequest(draft) };
      yield* parseBotStream(await client.stream({ ...request, options: { ...options, signal } }));
    },
    async createSession(signal) {
      const [session] = toSummary(
        await sender(signal)({ method: 'POST', path: ApiPaths.sessions, body: {} }),
      );
      if (!session) throw new Error('Invalid session response');
      return session;
    },
    async listSessions(signal) {
      const rows = await sender(signal)({ method: 'GET', path: ApiPaths.sessions });
      if (!Array.isArray(rows)) throw new Error('Invalid session response');
      return rows.flatMap(toSummary).sort((a, b) => (b.updatedAt ?? '').localeCompare(a.updatedAt ?? ''));
    },
    async patchSessionTitle(id, title, signal) {
      await sender(signal)({ method: 'PATCH', path: ApiPathBuilders.session(id), body: { title } });
    },
    async removeSession(id, signal) {
      await sender(signal)({ method: 'DELETE', path: ApiPathBuilders.session(id) });
    },
    async saveMessage(id, message, signal) {
      const body = toStoredMessage(message);
      if (body) await sender(signal)({ method: 'POST', path: ApiPathBuilders.sessionMessages(id), body });
    },
    async interrupt(id, signal) {
      await sender(signal)({ method: 'POST', path: ApiPathBuilders.botInterrupt(id) });
    },
    async steer(draft, signal) {
      const path = ApiPathBuilders.botSteer(draft.sessionId);
      const answer = await sender(signal)({ method: 'POST', path, body: buildBotChatRequest(draft) });
      return { accepted: recordOrEmpty(answer).accepted === true };
    },
    loadMessages: (id, signal) =>
      loadSessionMessages(
        (request) => withTimeLimit(READ_LIMIT_MS, signal, (limited) => sender(limited)(request)),
        id,
      ),
    hasMessage: (id, message, signal) => isStoredLately(sender(signal), id, message),
    commitSession: (id, signal) => commitChatSession(sender(signal), id),
    getSessionCommitTask: (id, signal) => findSessionCommitTask(sender(signal), id),
    within: (span) => createHalvetBotService(clientWithin(client, span), options),
  };
}

function toSummary(row: unknown): BotSessionSummary[] {
  const { session_id: id, updated_at, mod_time } = recordOrEmpty(row);
  if (typeof id !== 'string' || !id) return [];
  return [{ id, title: id, updatedAt: textOrNothing(updated_at) ?? textOrNothing(mod_time) }];
}
