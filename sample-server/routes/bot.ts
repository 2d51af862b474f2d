/*
 * Streams scripted replies to chat questions as server-sent events, and lets later requests steer
 * or interrupt a reply while it runs. The three routes share one map: the stream route stores its
 * reply under the session ID, and the other two find it by the ID in their path.
 */
import { textField } from '@shared/untyped-input';
import { Reply } from '../bot/reply';
import { repeating, scriptFor } from '../bot/script';
import { ok } from '../http/answer';
import { bodyFields, required } from '../http/call';
import { post } from '../http/route';
import type { State } from '../state/state';
import type { RestRoute } from './rest-call';

export interface BotOptions {
  wordMs: number;
  /** Said to every question. */
  answer?: string;
}

export function botRoutes(state: State, { wordMs, answer }: BotOptions): RestRoute[] {
  const replies = new Map<string, Reply>();
  return [
    post('/bot/v1/chat/stream', (call) => {
      const body = bodyFields(call);
      const id = required(body.session_id, 'session_id');
      const script = answer ? repeating(answer) : scriptFor(state, call.files);
      const reply = new Reply(textField(body, 'message') ?? '', script, wordMs);
      replies.set(id, reply);
      // A second question in the same session replaces the entry. The identity check keeps the end
      // of the first call from deleting the newer reply.
      call.ended.then(() => replies.get(id) === reply && replies.delete(id));
      return {
        status: 200,
        headers: { 'content-type': 'text/event-stream', 'cache-control': 'no-store' },
        body: reply.frames(call.signal),
      };
    }),
    post('/bot/v1/sessions/:id/steer', (call) => {
      const message = textField(bodyFields(call), 'message') ?? '';
      // A session without a running reply answers accepted: false instead of an error.
      return ok({ accepted: replies.get(call.params.id!)?.steer(message) ?? false });
    }),
    post('/bot/v1/sessions/:id/interrupt', ({ params }) => {
      replies.get(params.id!)?.interrupt();
      return ok();
    }),
  ];
}
