// This file runs on the audio thread, whose globals TypeScript's DOM library doesn't declare.
declare const AudioWorkletProcessor: new () => { readonly port: MessagePort };
declare function registerProcessor(name: string, processor: unknown): void;

/** Collects the microphone's samples into blocks of one length, and posts each full block. */
class AgenticRealtimeRecorder extends AudioWorkletProcessor {
  readonly #length: number;
  #buffer: Float32Array<ArrayBuffer>;
  #offset = 0;

  constructor({ processorOptions }: { processorOptions: { bufferLength: number } }) {
    super();
    this.#length = processorOptions.bufferLength;
    this.#buffer = new Float32Array(this.#length);
  }

  process(inputs: Float32Array[][]): boolean {
    for (const sample of inputs[0]?.[0] ?? []) {
      this.#buffer[this.#offset++] = sample;
      if (this.#offset < this.#length) continue;
      this.port.postMessage({ type: 'audio', samples: this.#buffer }, [this.#buffer.buffer]);
      this.#buffer = new Float32Array(this.#length);
      this.#offset = 0;
    }
    return true;
  }
}

registerProcessor('agentic-realtime-recorder', AgenticRealtimeRecorder);
