/**
 * Holds audio chunks, oldest first, and hands them to a sink one at a time from a single timer.
 * `add` starts the timer; each run drops stale chunks, checks the sink's backlog, sends the oldest
 * chunk and schedules the next run while chunks remain. Losses go through `#keepNewest`, which
 * reports them to `onDrop`.
 */
interface AudioSink {
  bufferedAmount(): number;
  send(bytes: Uint8Array): void;
  onDrop(detail: { dropped: number; reason: string; bufferedAmount?: number }): void;
}

const MAX_CHUNKS = 15;
const CHUNKS_AFTER_TRIM = 8;
const MAX_AGE_MS = 1500;
const MAX_BUFFERED_BYTES = 512 * 1024;
const FAST_PACE_MS = 50;
const SLOW_PACE_MS = 100;

/** Paces the microphone's chunks. On a slow network it drops old audio, so that no delay builds up. */
export class AudioSendQueue {
  readonly #sink: AudioSink;
  #chunks: { bytes: Uint8Array; createdAt: number }[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(sink: AudioSink) {
    this.#sink = sink;
  }

  add(bytes: Uint8Array): void {
    this.#chunks.push({ bytes, createdAt: Date.now() });
    // The 16th chunk trims the queue to the newest 8.
    if (this.#chunks.length > MAX_CHUNKS) this.#keepNewest(CHUNKS_AFTER_TRIM, 'queue_window');
    this.#schedule(0);
  }

  clear(reason: string): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#keepNewest(0, reason);
  }

  #schedule(delay: number): void {
    // `??=` keeps a pending timer, so that a new chunk can't shorten the pace.
    if (this.#chunks.length) this.#timer ??= setTimeout(() => this.#sendNext(), delay);
  }

  #sendNext(): void {
    // Must be reset first, or `#schedule` would take the fired timer for a pending one.
    this.#timer = undefined;
    this.#keepNewest(
      this.#chunks.filter(({ createdAt }) => Date.now() - createdAt <= MAX_AGE_MS).length,
      'stale',
    );
    const bufferedAmount = this.#sink.bufferedAmount();
    if (bufferedAmount > MAX_BUFFERED_BYTES) {
      this.#keepNewest(CHUNKS_AFTER_TRIM, 'socket_backpressure', { bufferedAmount });
      this.#schedule(FAST_PACE_MS);
      return;
    }
    const chunk = this.#chunks.shift();
    if (chunk) this.#sink.send(chunk.bytes);
    // Two or more waiting chunks go out faster, to catch up.
    this.#schedule(this.#chunks.length > 1 ? FAST_PACE_MS : SLOW_PACE_MS);
  }

  #keepNewest(count: number, reason: string, detail?: { bufferedAmount: number }): void {
    const dropped = this.#chunks.length - count;
    if (dropped <= 0) return;
    this.#chunks = this.#chunks.slice(dropped);
    this.#sink.onDrop({ dropped, reason, ...detail });
  }
}
