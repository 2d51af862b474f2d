/*
 * Builds the service through which the chat reaches the server, on top of a client and fixed
 * request options. Most methods pass the caller's signal along and hand the work to a request
 * function or to the loaders, which receive a prepared sender and not the client. Replies are
 * decoded while they stream in.
 */
import { recordOrEmpty } from '@ui-base/records/plain-object';
import { ApiPathBuilders, ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { clientWithin } from '@workspace-ui/monitoring/instrument-client';
import { post } from '@workspace-ui/server/requests';
import {
  addSessionMessage,
  createSession,
  listSessions,
  removeSession,
  renameSession,
  type SessionSummary,
} from '@workspace-ui/server/sessions';
import type { BotSessionSummary, HalvetBotService } from '../../options/bot-service';
import { buildBotChatRequest } from './bot-chat-request';
import { isStoredLately, loadSessionMessages } from './load-session-messages';
import { parseBotStream } from './parse-bot-stream';
import { withTimeLimit } from './request-limits';
import type { SendRequest } from './send-request';
import { commitChatSession, findSessionCommitTask } from './session-commit';
import { toStoredMessage } from './stored-messages';

/** Long enough for a large archive on a slow line. */
const READ_LIMIT_MS = 60_000;

/**
 * In each call the signal is spread after `options`, so the caller's signal replaces one that the
 * options may hold.
 */
export function createHalvetBotService(client: KxClient, options: RequestOptions = {}): HalvetBotService {
  const sender =
    (signal: AbortSignal): SendRequest =>
    (request) =>
      request(client, { ...options, signal });

  return {
    // As a generator, this does nothing until the first event is asked for. An attachment that
    // can't be sent therefore throws at that point, and not at the call.
    async *stream(draft, signal) {
      const request = { method: 'POST', path: ApiPaths.botChatStream, body: buildBotChatRequest(draft) };
      yield* parseBotStream(await client.stream({ ...request, options: { ...options, signal } }));
    },
    createSession: async (signal) => titled(await createSession(client, { ...options, signal })),
    listSessions: async (signal) => (await listSessions(client, { ...options, signal })).map(titled),
    patchSessionTitle: (id, title, signal) => renameSession(client, id, title, { ...options, signal }),
    removeSession: (id, signal) => removeSession(client, id, { ...options, signal }),
    async saveMessage(id, message, signal) {
      const stored = toStoredMessage(message);
      // A message without any part to store sends no request and still counts as saved.
      if (stored) await addSessionMessage(client, id, stored, { ...options, signal });
    },
    async interrupt(id, signal) {
      const path = ApiPathBuilders.botInterrupt(id);
      await client.request({ method: 'POST', path, options: { ...options, signal } });
    },
    async steer(draft, signal) {
      const path = ApiPathBuilders.botSteer(draft.sessionId);
      const answer = await post(client, path, buildBotChatRequest(draft), { ...options, signal });
      // Only a literal `true` counts. Any other answer means that the input was not accepted.
      return { accepted: recordOrEmpty(answer).accepted === true };
    },
    // The limit holds for each request and not for the whole load, so a session with many archives
    // may take longer than a minute in total.
    loadMessages: (id, signal) =>
      loadSessionMessages(
        (request) => withTimeLimit(READ_LIMIT_MS, signal, (limited) => sender(limited)(request)),
        id,
      ),
    hasMessage: (id, message, signal) => isStoredLately(sender(signal), id, message),
    commitSession: (id, signal) => commitChatSession(sender(signal), id),
    getSessionCommitTask: (id, signal) => findSessionCommitTask(sender(signal), id),
    // Returns a second service over the wrapped client, with the same options. This one goes on
    // using its own client.
    within: (span) => createHalvetBotService(clientWithin(client, span), options),
  };
}

/**
 * The id serves as the title, as nothing else is taken from the summary but the time.
 */
const titled = ({ id, updatedAt }: SessionSummary): BotSessionSummary => ({ id, title: id, updatedAt });
