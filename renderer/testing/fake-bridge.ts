/*
 * Lets renderer code run against prepared answers. Requests are recorded and answered from a
 * table, whereas stream frames are pushed by the test through `send`, which reaches the listener
 * that last opened the route and does nothing if there is none.
 */
import type { IpcBridge, IpcFrameListener } from '@shared/ipc-protocol';
import type { RequestRoute, RouteResult, StreamFrame, StreamRoute } from '@shared/ipc-routes';

type Answers = { [R in RequestRoute]?: RouteResult<R> | Promise<RouteResult<R>> | Error };

/** A fake main process. It responds on the given routes and leaves all others pending. */
export function fakeBridge(answers: Answers) {
  const requests: { route: string; input: unknown }[] = [];
  const streams = new Map<string, IpcFrameListener>();
  const ipc: IpcBridge = {
    async request(route, input) {
      requests.push({ route, input });
      // A route without an answer waits for a promise that never settles. An `Error` becomes a
      // failed result, not a rejection, and the table is read at each request, so later changes
      // count.
      const answer = await (answers[route as RequestRoute] ?? new Promise(() => {}));
      return answer instanceof Error
        ? { ok: false, error: { code: 'INTERNAL_ERROR', message: answer.message } }
        : { ok: true, value: answer };
    },
    openStream(route, _input, listener) {
      streams.set(route, listener);
      // The route doubles as the subscription's id, which is why `closeStream` can use its
      // argument as the key.
      return route;
    },
    closeStream: (route) => void streams.delete(route),
    onEvent: () => () => {},
  };
  return {
    desktop: { platform: 'linux', ipc },
    /** May be changed while the test runs. */
    answers,
    requests,
    send<R extends StreamRoute>(route: R, value: StreamFrame<R>): void {
      streams.get(route)?.({ subscriptionId: route, type: 'next', value });
    },
  };
}
