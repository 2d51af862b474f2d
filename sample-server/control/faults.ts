import { setTimeout as delay } from 'node:timers/promises';
import type { Answer } from '../http/answer';
import type { Call } from '../http/call';
import { Refusal } from '../http/refusal';
import { ConnectionCut, type Front } from '../http/serve';

/** A fault to inject into matching requests. Its fields can be combined. */
export interface Fault {
  /** These fields select requests. An absent field matches all. */
  service?: string;
  method?: string;
  /** A substring of the path with its query. */
  path?: string;
  /** How many requests it affects. If absent, it lasts until it is removed. */
  times?: number;

  delayMs?: number;
  /** Query parameters to hide from the server, such as `offset`. */
  ignoreQuery?: string[];
  /** An error in the endpoint's own format. Status 200 gives an error that looks like a success. */
  refuse?: { status: number; code: string; message?: string };
  /** Sent instead of the server's own response. */
  answer?: { status?: number; headers?: Record<string, string>; body: unknown };
  /** Carries the request out before `answer` is sent, like a gateway whose time has run out. */
  carriesOut?: boolean;
  /** Drops the connection after this many events of a stream, or bytes of any other response. */
  cutAfter?: number;
  /** Pauses the response after this many events or bytes, for `silentMs` or until the client disconnects. */
  silentAfter?: number;
  silentMs?: number;
}

// The longest delay that a timer supports.
const FOREVER_MS = 2 ** 31 - 1;
const ARRIVAL_MS = 20;

export class Faults {
  list: Fault[] = [];

  front(service: string): Front {
    return async (call, goOn) => {
      const fault = this.#take(service, call);
      if (!fault) return goOn(call);
      if (fault.delayMs) await delay(fault.delayMs, undefined, { signal: call.signal });
      if (fault.refuse) {
        const { status, code, message = `Refused for a test (${code})` } = fault.refuse;
        throw new Refusal(status, code, message);
      }
      const isHandled = !fault.answer || fault.carriesOut;
      const own = isHandled ? await goOn(withoutQuery(call, fault.ignoreQuery)) : undefined;
      const answer = fault.answer ? givenAnswer(fault.answer) : own!;
      if (fault.cutAfter === 0) throw new ConnectionCut();
      return fault.cutAfter || fault.silentAfter !== undefined
        ? { ...answer, body: disturbed(answer.body, fault, call.signal) }
        : answer;
    };
  }

  #take(service: string, call: Call): Fault | undefined {
    const address = `${call.path}?${call.query}`;
    const fault = this.list.find(
      (each) =>
        (each.service ?? service) === service &&
        (each.method ?? call.method) === call.method &&
        address.includes(each.path ?? ''),
    );
    if (fault?.times !== undefined && --fault.times <= 0) {
      this.list = this.list.filter((each) => each !== fault);
    }
    return fault;
  }
}

function withoutQuery(call: Call, names: string[] = []): Call {
  const query = new URLSearchParams(call.query);
  for (const name of names) query.delete(name);
  return { ...call, query };
}

function givenAnswer({ status = 200, headers, body }: NonNullable<Fault['answer']>): Answer {
  const text = typeof body === 'string';
  return {
    status,
    headers: { 'content-type': text ? 'text/html; charset=utf-8' : 'application/json', ...headers },
    body: text ? body : JSON.stringify(body),
  };
}

async function* disturbed(
  body: Answer['body'],
  fault: Fault,
  signal: AbortSignal,
): AsyncGenerator<string | Uint8Array> {
  const limit = fault.cutAfter ?? fault.silentAfter ?? 0;
  const whole = typeof body === 'string' || body instanceof Uint8Array;
  let piecesLeft = whole ? 1 : limit;
  for await (const piece of whole ? halves(body, limit) : body) {
    if (piecesLeft === 0) {
      // Before a cut, give the data already sent time to arrive.
      const pauseMs = fault.cutAfter ? ARRIVAL_MS : (fault.silentMs ?? FOREVER_MS);
      await delay(pauseMs, undefined, { signal });
      if (fault.cutAfter) throw new ConnectionCut();
    }
    yield piece;
    piecesLeft -= 1;
  }
}

function halves(body: string | Uint8Array, length: number): Uint8Array[] {
  const bytes = Buffer.from(body);
  return [bytes.subarray(0, length), bytes.subarray(length)];
}
