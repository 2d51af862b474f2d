/*
 * Exposes conversations: creating and configuring them, appending messages, reading them back
 * within a size budget, and committing them. The session store does the work and receives the
 * caller's id with the session id. The code here guards what enters the store: settings pass
 * through a list of permitted names, and messages are checked for shape before they are posted.
 */
import { fieldsOf, isRecord, numberField, textField } from '@shared/untyped-input';
import { ok } from '../http/answer';
import { bodyFields } from '../http/call';
import { invalid } from '../http/refusal';
import { del, get, patch, post } from '../http/route';
import type { State } from '../state/state';
import type { RestCall, RestRoute } from './rest-call';

/**
 * The only body fields that reach the store as settings. A new setting has to be added here, or
 * settingsOf drops it without an error.
 */
const SETTINGS = ['title', 'memory_extraction_config', 'auto_commit_policy', 'memory_policy'];
/**
 * A rough ratio that avoids running a tokenizer.
 */
const CONTEXT_CHARACTERS_PER_TOKEN = 4;

export function sessionRoutes({ sessions }: State): RestRoute[] {
  // Shared by the two PATCH paths below, which behave alike.
  const changeSettings = (call: RestCall) =>
    ok(sessions.configure(call.params.id!, call.user, settingsOf(bodyFields(call))));

  return [
    get('/api/v1/sessions', ({ user }) => ok(sessions.list(user))),
    post('/api/v1/sessions', (call) => {
      const body = bodyFields(call);
      // An empty session_id is treated like an absent one and becomes undefined.
      return ok(sessions.create(call.user, textField(body, 'session_id') || undefined, settingsOf(body)));
    }),
    get('/api/v1/sessions/:id', ({ params, user }) => ok(sessions.get(params.id!, user))),
    patch('/api/v1/sessions/:id', changeSettings),
    patch('/api/v1/sessions/:id/config', changeSettings),
    del('/api/v1/sessions/:id', ({ params, user }) => {
      sessions.remove(params.id!, user);
      return ok({ session_id: params.id });
    }),
    get('/api/v1/sessions/:id/context', ({ params, query, user }) => {
      const { uri } = sessions.get(params.id!, user);
      // The budget comes in tokens but is compared with the length of the messages as JSON, so
      // field names and punctuation count too. The default allows 128,000 × 4 = 512,000
      // characters.
      const budget = Number(query.get('token_budget') ?? 128_000) * CONTEXT_CHARACTERS_PER_TOKEN;
      const messages = sessions.messages(uri);
      while (JSON.stringify(messages).length > budget) messages.shift();
      return ok({ session_id: params.id, messages });
    }),
    get('/api/v1/sessions/:id/archives/:archive', ({ params, user }) =>
      ok(sessions.archive(params.id!, user, params.archive!)),
    ),
    post('/api/v1/sessions/:id/messages', (call) => {
      const { message_count } = sessions.post(call.params.id!, call.user, [readMessage(bodyFields(call))]);
      return ok({ message_count });
    }),
    post('/api/v1/sessions/:id/messages/batch', (call) => {
      const { messages } = bodyFields(call);
      if (!Array.isArray(messages) || messages.length === 0 || messages.length > 100) {
        throw invalid('A batch holds 1 to 100 messages');
      }
      // The messages are all read before post is called, so one malformed message refuses the
      // batch and none of it is stored.
      const { message_count } = sessions.post(call.params.id!, call.user, messages.map(readMessage));
      return ok({ message_count, added: messages.length });
    }),
    post('/api/v1/sessions/:id/commit', (call) => {
      // An absent count means 0, so no recent messages are asked to be kept.
      const keepRecent = numberField(bodyFields(call), 'keep_recent_count') ?? 0;
      return ok(sessions.commit(call.params.id!, call.user, keepRecent));
    }),
  ];
}

/**
 * Other names are ignored rather than refused. This lets creation pass its whole body, session_id
 * included.
 */
function settingsOf(body: Record<string, unknown>): Record<string, unknown> {
  return Object.fromEntries(Object.entries(body).filter(([name]) => SETTINGS.includes(name)));
}

/**
 * Telemetry is taken off, and all other fields are kept as sent, known or not.
 */
function readMessage(sent: unknown): Record<string, unknown> {
  const { telemetry: _, ...message } = fieldsOf(sent);
  // Either form is enough: content as a string, even an empty one, or parts as a list of objects.
  // An empty list of parts passes too, since every holds for no elements.
  const whole =
    typeof message.content === 'string' || (Array.isArray(message.parts) && message.parts.every(isRecord));
  if (typeof message.role !== 'string' || !whole)
    throw invalid('A message needs a role, and content or parts');
  return message;
}
