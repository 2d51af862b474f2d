/*
 * Streams microphone audio over a WebSocket and collects the recognised text. The recorder starts
 * first, then the socket opens and sends a request frame, and the first frame without an error
 * makes the session ready; audio that arrives before that is dropped. Outgoing frames, incoming
 * messages and the close event pass through one promise chain, which keeps their order although
 * compression is asynchronous. A session ends once, with a text or a failure, and closes itself
 * before it reports either.
 */
import { RealtimeRecorder } from '../audio/realtime-recorder';
import { closeSocket } from '../close-socket';
import type { DictationFailure } from './dictation-failure';
import { LevelMeter } from './level-meter';
import { decodeSpeechFrame, encodeAudioFrame, encodeRequestFrame, type SpeechFrame } from './speech-frames';

export interface SessionSettings {
  serviceUrl: string;
  language?: string;
  sampleRate?: number;
  /** Milliseconds of audio in one packet. */
  segmentDuration?: number;
}

export interface SessionListeners {
  onReady(): void;
  onSecond(): void;
  onBars(bars: readonly number[]): void;
  onInterim(text: string): void;
  onFinish(text: string): void;
  onFail(failure: DictationFailure): void;
}

const CONNECT_TIMEOUT_MS = 8000;
const FINAL_WAIT_MS = 4000;
const FINAL_WAIT_BEFORE_READY_MS = 2000;

/** One recording, from opening the microphone to the final text. After `close` it calls no listener. */
export class DictationSession {
  readonly #settings: SessionSettings;
  readonly #sampleRate: number;
  readonly #listeners: SessionListeners;
  readonly #recorder: RealtimeRecorder;
  #socket: WebSocket | undefined;
  #isReady = false;
  #isStopping = false;
  #isClosed = false;
  #sequence = 0;
  #pending = new Uint8Array();
  #text = '';
  #deadline: ReturnType<typeof setTimeout> | undefined;
  #clock: ReturnType<typeof setInterval> | undefined;
  /** Compression is asynchronous, so frames and socket events take turns here to stay in order. */
  #turn: Promise<void> = Promise.resolve();

  constructor(settings: SessionSettings, listeners: SessionListeners) {
    this.#settings = settings;
    this.#sampleRate = settings.sampleRate ?? 16_000;
    this.#listeners = listeners;
    this.#recorder = new RealtimeRecorder(this.#sampleRate);
  }

  get hasSocket(): boolean {
    return this.#socket !== undefined;
  }

  async start(): Promise<void> {
    const meter = new LevelMeter();
    try {
      await this.#recorder.start({
        onChunk: (bytes) => this.#isReady && this.#addAudio(bytes),
        onSpectrum: (bins) => this.#isReady && this.#listeners.onBars(meter.add(bins)),
      });
    } catch (cause) {
      this.#fail({ cause });
    }
    // The session may have been closed while the microphone was starting, by a failure or by its
    // owner. Opening a socket then would leave a connection that nobody closes.
    if (!this.#isClosed) this.#connect();
  }

  stop(): void {
    if (this.#isStopping) return;
    this.#isStopping = true;
    this.#recorder.stop();
    clearInterval(this.#clock);
    // The request frame takes number 1, so a higher number means that at least one audio packet
    // was queued.
    const hasSentAudio = this.#sequence > 1;
    if (!this.#isReady) {
      // Replaces the connection timeout, so a stop before the service is ready ends within two
      // seconds.
      this.#setDeadline(FINAL_WAIT_BEFORE_READY_MS, () => this.#finish());
    } else if (this.#pending.length || hasSentAudio || this.#text) {
      // The remainder may be shorter than a packet, or even empty. It is still sent, because its
      // frame carries the mark that ends the audio.
      this.#sendAudio(this.#pending, true);
      this.#setDeadline(FINAL_WAIT_MS, () => this.#finish());
    } else {
      this.#finish();
    }
  }

  close(): void {
    this.#isClosed = true;
    clearTimeout(this.#deadline);
    clearInterval(this.#clock);
    this.#recorder.stop();
    closeSocket(this.#socket);
  }

  #connect(): void {
    try {
      this.#socket = new WebSocket(this.#settings.serviceUrl);
    } catch {
      // The browser's error quotes the address, which holds the key.
      this.#fail('errorDisconnected');
      return;
    }
    const socket = this.#socket;
    socket.binaryType = 'arraybuffer';
    // The request is queued before any audio, since audio counts from the first answer on.
    socket.onopen = () =>
      this.#send((sequence) => encodeRequestFrame(sequence, this.#sampleRate, this.#settings.language));
    socket.onmessage = ({ data }) => this.#inTurn(async () => this.#receive(await decodeSpeechFrame(data)));
    // An error is always followed by a close.
    socket.onclose = () =>
      this.#inTurn(() =>
        this.#isStopping && this.#isReady ? this.#finish() : this.#fail('errorDisconnected'),
      );
    this.#setDeadline(CONNECT_TIMEOUT_MS, () => this.#fail('errorConnectionTimeout'));
  }

  #receive({ code, errorMessage, text, isLastPackage }: SpeechFrame): void {
    if (this.#isClosed) return;
    if (code !== 0) {
      this.#fail(errorMessage ? { serviceMessage: errorMessage } : 'errorDisconnected');
      return;
    }
    // After a stop, a late first answer must not start the clock or clear the deadline that the
    // stop has set.
    if (!this.#isReady && !this.#isStopping) {
      this.#isReady = true;
      clearTimeout(this.#deadline);
      this.#clock = setInterval(this.#listeners.onSecond, 1000);
      this.#listeners.onReady();
    }
    if (text) {
      // Each result holds the whole text so far, so it replaces the previous one instead of being
      // appended.
      this.#text = text;
      this.#listeners.onInterim(text);
    }
    if (isLastPackage) this.#finish();
  }

  #addAudio(bytes: Uint8Array): void {
    // Rounding to whole samples before doubling keeps 16-bit samples undivided. At 16,000 Hz and
    // 200 ms a packet has 3,200 samples or 6,400 bytes, so 7,000 pending bytes give one packet and
    // leave 600.
    const packetSize = Math.floor((this.#sampleRate * (this.#settings.segmentDuration ?? 200)) / 1000) * 2;
    this.#pending = Uint8Array.from([...this.#pending, ...bytes]);
    while (this.#pending.length >= packetSize) {
      this.#sendAudio(this.#pending.slice(0, packetSize), false);
      this.#pending = this.#pending.slice(packetSize);
    }
  }

  #sendAudio(pcm: Uint8Array<ArrayBuffer>, isLast: boolean): void {
    this.#send((sequence) => encodeAudioFrame(sequence, pcm, isLast));
  }

  #send(encode: (sequence: number) => Promise<Uint8Array<ArrayBuffer>>): void {
    // The number is taken at the call, not when the turn comes, so that numbers follow the order
    // of the calls.
    const sequence = ++this.#sequence;
    this.#inTurn(async () => {
      const frame = await encode(sequence);
      // The socket may have closed during the compression; the frame is then dropped.
      if (this.#socket?.readyState === WebSocket.OPEN) this.#socket.send(frame);
    });
  }

  #inTurn(step: () => void | Promise<void>): void {
    // The closed check runs when the step's turn comes, so steps queued before a close are
    // skipped. The catch keeps the chain resolved, as a rejected one would skip the steps after
    // it.
    this.#turn = this.#turn
      .then(() => (this.#isClosed ? undefined : step()))
      .catch((cause) => this.#fail({ cause }));
  }

  #setDeadline(milliseconds: number, expire: () => void): void {
    // Connecting and both final waits share one timer, so a new deadline cancels the previous one.
    clearTimeout(this.#deadline);
    this.#deadline = setTimeout(expire, milliseconds);
  }

  #finish(): void {
    // With no text this closes the session, and the next line then returns. That line also makes a
    // second finish harmless, such as a deadline after the last package.
    if (!this.#text) this.#fail('errorEmptyResult');
    if (this.#isClosed) return;
    this.close();
    this.#listeners.onFinish(this.#text);
  }

  #fail(failure: DictationFailure): void {
    if (this.#isClosed) return;
    this.close();
    this.#listeners.onFail(failure);
  }
}
