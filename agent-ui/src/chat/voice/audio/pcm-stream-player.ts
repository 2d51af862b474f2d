/*
 * Turns base64 chunks into audio buffers and schedules each to start where the one before it ends.
 * `prepare` has to create the output first, since `push` drops chunks without one. The set of
 * scheduled sources tells whether sound is pending and when playback has run dry.
 */
import { clamp } from '@ui-base/numbers/clamp';
import { base64ToFloat32 } from './samples';

export interface PlayerOptions {
  sampleRate: number;
  /** Called when the last scheduled chunk has finished, but not after `stop`. */
  onIdle(): void;
}

/**
 * Picks the public members only, so an object without the private fields can serve as a player.
 */
export type Player = Pick<PcmStreamPlayer, keyof PcmStreamPlayer>;

/**
 * Keeps a start time slightly ahead of the clock, so that it hasn't passed by the time it is
 * scheduled.
 */
const LEAD_SECONDS = 0.015;

/** Plays chunks of 32-bit float PCM back to back while they stream in. */
export class PcmStreamPlayer {
  readonly #options: PlayerOptions;
  readonly #sources = new Set<AudioBufferSourceNode>();
  #output: { context: AudioContext; gain: GainNode } | undefined;
  #nextStartTime = 0;
  #muted = false;

  constructor(options: PlayerOptions) {
    this.#options = options;
  }

  async prepare(): Promise<void> {
    if (!this.#output) {
      const context = new AudioContext({ latencyHint: 'interactive' });
      const gain = new GainNode(context, { gain: this.#muted ? 0 : 1 });
      gain.connect(context.destination);
      this.#output = { context, gain };
    }
    await this.#output.context.resume();
  }

  push(base64: string): void {
    const samples = base64ToFloat32(base64).map((sample) =>
      Number.isFinite(sample) ? clamp(sample, -1, 1) : 0,
    );
    if (!this.#output || !samples.length) return;
    const { context, gain } = this.#output;
    const buffer = context.createBuffer(1, samples.length, this.#options.sampleRate);
    buffer.copyToChannel(samples, 0);

    const source = new AudioBufferSourceNode(context, { buffer });
    source.connect(gain);
    source.onended = () => {
      source.disconnect();
      // `stop` empties the set first, so the `ended` events it causes find nothing to delete and
      // don't report idle.
      if (this.#sources.delete(source) && !this.#sources.size) this.#options.onIdle();
    };
    // At 2 s, a first chunk of 0.1 s starts at 2.015 and ends at 2.115. One arriving at 2.05 then
    // starts at 2.115, not 2.065.
    const startTime = Math.max(context.currentTime + LEAD_SECONDS, this.#nextStartTime);
    this.#nextStartTime = startTime + buffer.duration;
    this.#sources.add(source);
    source.start(startTime);
  }

  stop(): void {
    for (const source of this.#sources) source.stop();
    this.#sources.clear();
    this.#nextStartTime = 0;
  }

  setMuted(muted: boolean): void {
    this.#muted = muted;
    this.#output?.gain.gain.setValueAtTime(muted ? 0 : 1, this.#output.context.currentTime);
  }

  hasPendingAudio(): boolean {
    return this.#sources.size > 0;
  }

  destroy(): void {
    this.stop();
    this.#output?.context.close().catch(() => {});
    this.#output = undefined;
  }
}
