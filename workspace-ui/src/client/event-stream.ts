import { isAbortedRequest } from './aborted-request';
import type { ClientStream, SseEvent } from './kx-client';
import { toNetworkError } from './response-body';

export const EVENT_STREAM_TYPE = 'text/event-stream';

/**
 * Parses server-sent events from a response body. It closes permanently when the body ends or fails, or the
 * consumer stops.
 */
export class EventStream implements ClientStream {
  readonly #reader: ReadableStreamDefaultReader<Uint8Array>;
  readonly #signal: AbortSignal;
  #open = true;

  /** `signal` is that of the request, which `abort` aborts. */
  constructor(
    body: ReadableStream<Uint8Array>,
    signal: AbortSignal,
    readonly abort: () => void,
  ) {
    this.#reader = body.getReader();
    this.#signal = signal;
    signal.addEventListener('abort', this.#close);
    if (signal.aborted) this.#close();
  }

  async *[Symbol.asyncIterator](): AsyncGenerator<SseEvent, void> {
    const text = new TextDecoder();
    const events = new EventDecoder();
    try {
      while (this.#open) {
        const { done, value } = await this.#reader
          .read()
          .catch((error) => toNetworkError(error, this.#signal));
        const received = events.push(text.decode(value, { stream: !done }));
        for (const event of done ? [...received, ...events.end()] : received) {
          if (!this.#open) return;
          yield event;
        }
        if (done) return;
      }
    } catch (error) {
      if (!isAbortedRequest(error, this.#signal)) throw error;
    } finally {
      this.#close();
    }
  }

  /** Cancelling the reader also ends a pending read. */
  readonly #close = () => {
    if (!this.#open) return;
    this.#open = false;
    this.#signal.removeEventListener('abort', this.#close);
    this.#reader.cancel().catch(() => {});
  };
}

/** Splits lines at CR, LF or CRLF, regardless of chunk boundaries. */
export class EventDecoder {
  #line = '';
  #lines: string[] = [];
  #endedWithCr = false;

  push(text: string): SseEvent[] {
    if (!text) return [];
    const fresh = this.#endedWithCr && text.startsWith('\n') ? text.slice(1) : text;
    this.#endedWithCr = text.endsWith('\r');
    const [rest = '', ...further] = fresh.split(/\r\n|[\r\n]/);
    this.#line += rest;
    const events: SseEvent[] = [];
    for (const next of further) {
      if (this.#line) this.#lines.push(this.#line);
      else events.push(...this.#takeEvent());
      this.#line = next;
    }
    return events;
  }

  /** The last event needs no empty line after it. */
  end(): SseEvent[] {
    if (this.#line) this.#lines.push(this.#line);
    this.#line = '';
    return this.#takeEvent();
  }

  #takeEvent(): SseEvent[] {
    const event = parseSseEvent(this.#lines);
    this.#lines = [];
    return event ? [event] : [];
  }
}

/** Returns undefined for a block with only comments, unknown fields or a retry time. */
function parseSseEvent(lines: readonly string[]): SseEvent | undefined {
  const data: string[] = [];
  const event: Omit<SseEvent, 'data'> = {};
  for (const line of lines) {
    const [, name, value = ''] = /^([^:]*)(?:: ?(.*))?$/s.exec(line) ?? [];
    const number = Number.parseInt(value, 10);
    if (name === 'data') data.push(value);
    else if (name === 'event' || name === 'id') event[name] = value;
    else if (name === 'retry' && !Number.isNaN(number)) event.retry = number;
  }
  const isEvent = data.length > 0 || event.event !== undefined || event.id !== undefined;
  return isEvent ? { data: data.join('\n'), ...event } : undefined;
}
