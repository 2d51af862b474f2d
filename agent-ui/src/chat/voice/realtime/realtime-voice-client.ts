/*
 * Keeps the snapshot that the user interface reads, and creates a new `RealtimeCall` for each
 * connection. The call gets no access to the store itself, just functions to read and merge
 * changes. Transcript and mute settings live here, so they carry over from one call to the next.
 */
import { ValueStore } from '@ui-base/state/value-store';
import { RealtimeCall } from './realtime-call';
import { describeError } from './realtime-protocol';
import type { RealtimeVoiceOptions, RealtimeVoiceSnapshot } from './realtime-types';

/** Holds spoken conversations with the realtime service, one at a time. Failures become the "error" phase. */
export class RealtimeVoiceClient {
  readonly state = new ValueStore<RealtimeVoiceSnapshot>({
    phase: 'idle',
    messages: [],
    inputLevel: 0,
    microphoneMuted: false,
    speakerMuted: false,
  });
  readonly #getOptions: () => RealtimeVoiceOptions;
  #call: RealtimeCall | undefined;

  constructor(getOptions: () => RealtimeVoiceOptions) {
    this.#getOptions = getOptions;
  }

  get isInCall(): boolean {
    const { phase } = this.state.getSnapshot();
    return phase !== 'idle' && phase !== 'error';
  }

  async connect(): Promise<void> {
    if (this.isInCall) return;
    // Set before the first `await`, so that a second `connect` returns at once.
    this.#update({ phase: 'connecting', error: undefined });
    try {
      this.#call = new RealtimeCall(this.#getOptions, {
        get: this.state.getSnapshot,
        update: (changes) => this.#update(changes),
      });
      await this.#call.connect();
    } catch (error) {
      // Catches what the constructor throws, for example from a recorder factory.
      this.#update({ phase: 'error', error: describeError(error) });
    }
  }

  disconnect(): void {
    this.#call?.hangUp();
    this.#call = undefined;
    // Also clears the error of a call that had already failed, for which `hangUp` changes nothing.
    this.#update({ phase: 'idle', error: undefined });
  }

  interrupt(): void {
    this.#call?.interrupt();
  }

  setMicrophoneMuted(microphoneMuted: boolean): void {
    this.#update({ microphoneMuted, inputLevel: 0 });
  }

  setSpeakerMuted(speakerMuted: boolean): void {
    this.#call?.setSpeakerMuted(speakerMuted);
    // Stored even without a call, because the next one reads it when its media start.
    this.#update({ speakerMuted });
  }

  clearMessages(): void {
    this.#update({ messages: [] });
  }

  #update(changes: Partial<RealtimeVoiceSnapshot>): void {
    this.state.set({ ...this.state.getSnapshot(), ...changes });
  }
}
