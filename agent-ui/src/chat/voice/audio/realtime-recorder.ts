/*
 * Records the microphone and delivers it as resampled PCM chunks, with an optional level and
 * spectrum. `start` opens the stream, loads the worklet and connects the audio graph, and each
 * block the worklet posts then becomes one round of callbacks. One `AbortController` stands for
 * the run, and aborting it closes whatever has been opened so far.
 */
import workletUrl from './recorder-worklet?worker&url';
import { floatToPcm16, resampleLinear, rmsLevel } from './samples';

export interface RecorderListeners {
  /** Receives 100 ms of 16-bit mono PCM. */
  onChunk(bytes: Uint8Array<ArrayBuffer>): void;
  onLevel?(level: number): void;
  /** Receives the 128 frequency bins of the moment, once for each chunk. */
  onSpectrum?(bins: Uint8Array): void;
}

export interface Recorder {
  start(listeners: RecorderListeners): Promise<void>;
  stop(): void;
}

const CHUNK_SECONDS = 0.1;
const VOICE_CONSTRAINTS = {
  echoCancellation: true,
  noiseSuppression: true,
  autoGainControl: true,
  channelCount: 1,
};

export const isPermissionError = (error: unknown): boolean =>
  error instanceof Error && error.name === 'NotAllowedError';

/** Captures the microphone. `stop` wins over a start that is under way, also during the permission prompt. */
export class RealtimeRecorder implements Recorder {
  readonly #sampleRate: number;
  readonly #constraints: MediaTrackConstraints;
  /**
   * Set from the start of a run until `stop`. A second `start` meanwhile returns without using its
   * listeners.
   */
  #run: AbortController | undefined;

  constructor(sampleRate = 16_000, constraints: MediaTrackConstraints = VOICE_CONSTRAINTS) {
    this.#sampleRate = sampleRate;
    this.#constraints = constraints;
  }

  async start(listeners: RecorderListeners): Promise<void> {
    if (!navigator.mediaDevices?.getUserMedia)
      throw new Error('The current browser does not support microphone input.');
    if (!globalThis.AudioWorkletNode) throw new Error('The current browser does not support AudioWorklet.');
    if (this.#run) return;
    this.#run = new AbortController();
    const { signal } = this.#run;
    try {
      await this.#capture(listeners, signal);
    } catch (error) {
      // After a `stop`, errors are only a result of the shutdown, so `start` resolves quietly.
      // Other failures clean up through `stop` and reach the caller, which can then start again.
      if (signal.aborted) return;
      this.stop();
      throw error;
    }
  }

  stop(): void {
    this.#run?.abort();
    this.#run = undefined;
  }

  async #capture({ onChunk, onLevel, onSpectrum }: RecorderListeners, signal: AbortSignal): Promise<void> {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: this.#constraints });
    const closeMicrophone = () => {
      for (const track of stream.getTracks()) track.stop();
    };
    // `stop` may have come during the permission prompt, before any listener could close this
    // stream. A listener added to an aborted signal would not fire.
    if (signal.aborted) return closeMicrophone();
    signal.addEventListener('abort', closeMicrophone);

    const context = new AudioContext({ latencyHint: 'interactive' });
    signal.addEventListener('abort', () => void context.close().catch(() => {}));
    await context.audioWorklet.addModule(workletUrl);
    signal.throwIfAborted();

    // At 48,000 Hz a block has 4,800 samples. Resampled to 16,000 Hz it has 1,600, which makes
    // 3,200 bytes.
    const bufferLength = Math.round(context.sampleRate * CHUNK_SECONDS);
    const worklet = new AudioWorkletNode(context, 'agentic-realtime-recorder', {
      processorOptions: { bufferLength },
    });
    const analyser = new AnalyserNode(context, { fftSize: 256 });
    // This array is reused for every chunk, so a listener that wants to keep the bins has to copy
    // them.
    const bins = new Uint8Array(analyser.frequencyBinCount);
    worklet.port.onmessage = ({ data }: MessageEvent<{ samples: Float32Array }>) => {
      // Blocks posted before the stop may still arrive after it.
      if (signal.aborted) return;
      const samples = resampleLinear(data.samples, context.sampleRate, this.#sampleRate);
      analyser.getByteFrequencyData(bins);
      onSpectrum?.(bins);
      onLevel?.(rmsLevel(samples));
      onChunk(floatToPcm16(samples));
    };
    // A worklet runs only while it leads to the output. The zero gain keeps the microphone from being heard.
    const silence = new GainNode(context, { gain: 0 });
    context
      .createMediaStreamSource(stream)
      .connect(analyser)
      .connect(worklet)
      .connect(silence)
      .connect(context.destination);
    await context.resume();
  }
}
