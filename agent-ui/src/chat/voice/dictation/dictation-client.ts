/*
 * Runs one dictation session at a time and mirrors its progress in an observable state. Starting
 * resets the state, checks the requirements and creates a session, whose listeners then patch the
 * state and pass transcripts and errors to the callbacks. The session keeps the settings read at
 * its start, while the callbacks are fetched afresh for each event. A stop lets the session
 * deliver its final text, whereas a cancel closes it and restores the initial state.
 */
import { ValueStore } from '@ui-base/state/value-store';
import {
  type DictationError,
  type DictationFailure,
  describeFailure,
  missingRequirement,
} from './dictation-failure';
import { DictationSession, type SessionSettings } from './dictation-session';
import { SILENT_BARS } from './level-meter';

export interface DictationState {
  status: 'idle' | 'starting' | 'recording' | 'error';
  interimTranscript: string;
  finalTranscript: string;
  durationSeconds: number;
  errorMessage: string;
  visualBars: readonly number[];
}

export interface DictationOptions extends SessionSettings {
  /** Translates the keys of the `voiceInput` namespace. */
  translate(key: string): string;
  onError?(error: DictationError): void;
  /** Each transcript is the whole text so far. */
  onTranscript?(transcript: { text: string; isFinal: boolean }): void;
}

const INITIAL_STATE: DictationState = {
  status: 'idle',
  interimTranscript: '',
  finalTranscript: '',
  durationSeconds: 0,
  errorMessage: '',
  visualBars: SILENT_BARS,
};

export const isDictating = ({ status }: DictationState): boolean =>
  status === 'starting' || status === 'recording';

/** Turns speech into text, one session at a time. Failures become the error state, and are never thrown. */
export class DictationClient {
  readonly state = new ValueStore(INITIAL_STATE);
  readonly #getOptions: () => DictationOptions;
  #session: DictationSession | undefined;

  constructor(getOptions: () => DictationOptions) {
    this.#getOptions = getOptions;
  }

  /**
   * Works from any status: the cancel closes a session that is still running, so its listeners
   * can't write into the new one's state.
   */
  start(): void {
    this.cancel();
    const options = this.#getOptions();
    const missing = missingRequirement(options.serviceUrl);
    if (missing) {
      this.#fail(missing);
      return;
    }
    this.#update({ status: 'starting' });
    this.#session = new DictationSession(options, {
      onReady: () => this.#update({ status: 'recording' }),
      onSecond: () => this.#update({ durationSeconds: this.state.getSnapshot().durationSeconds + 1 }),
      onBars: (visualBars) => this.#update({ visualBars }),
      onInterim: (text) => {
        this.#update({ interimTranscript: text });
        this.#getOptions().onTranscript?.({ text, isFinal: false });
      },
      // The final text goes out while the status still counts as dictating, and the state turns
      // idle afterwards. The duration keeps its last value until the next reset.
      onFinish: (text) => {
        this.#getOptions().onTranscript?.({ text, isFinal: true });
        this.#update({
          status: 'idle',
          interimTranscript: text,
          finalTranscript: text,
          visualBars: SILENT_BARS,
        });
      },
      onFail: (failure) => this.#fail(failure),
    });
    void this.#session.start();
  }

  /** Ends the recording and waits for the final text. During the permission prompt it cancels instead. */
  stop(): void {
    if (!isDictating(this.state.getSnapshot())) return;
    // The socket is created after the microphone has started, so without one there is no audio
    // whose text is worth waiting for.
    if (this.#session?.hasSocket) this.#session.stop();
    else this.cancel();
  }

  cancel(): void {
    // Closing comes first because it silences the listeners, so nothing late can change the state
    // that is reset below.
    this.#session?.close();
    this.#session = undefined;
    this.state.set(INITIAL_STATE);
  }

  #fail(failure: DictationFailure): void {
    const { translate, onError } = this.#getOptions();
    const error = describeFailure(failure, translate);
    this.#update({ status: 'error', errorMessage: error.message, visualBars: SILENT_BARS });
    onError?.(error);
  }

  #update(changes: Partial<DictationState>): void {
    this.state.set({ ...this.state.getSnapshot(), ...changes });
  }
}
