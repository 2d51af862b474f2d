/*
 * Connects the parts of a call. `connect` starts the microphone and player and, in parallel, opens
 * the socket; the first session event makes the call ready, and from then on recorded chunks flow
 * through the send queue to the socket. Incoming events are parsed in `#listen` and sorted in
 * `#receive`, which handles session and error events itself and leaves the rest to `CallDialogue`.
 * A hang-up, a failure and a close by the service all end in `#end`, which runs once and releases
 * everything.
 */
import { fieldsOf } from '@shared/untyped-input';
import { textOrEmpty } from '@ui-base/records/plain-object';
import { PcmStreamPlayer, type Player } from '../audio/pcm-stream-player';
import { RealtimeRecorder, type Recorder } from '../audio/realtime-recorder';
import { bytesToBase64 } from '../audio/samples';
import { closeSocket } from '../close-socket';
import { AudioSendQueue } from './audio-send-queue';
import { CallDialogue, type CallState } from './call-dialogue';
import {
  CONNECTION_FAILED,
  createEventId,
  describeError,
  INPUT_SAMPLE_RATE,
  OUTPUT_SAMPLE_RATE,
  openSocket,
  parseRealtimeEvent,
  serviceError,
  sessionRequest,
} from './realtime-protocol';
import type { RealtimeEvent, RealtimeVoiceError, RealtimeVoiceOptions } from './realtime-types';

const CONNECTION_TIMEOUT_MS = 15_000;

/** Owns the socket, microphone and speaker of one call. Once it has ended, it changes nothing any more. */
export class RealtimeCall {
  readonly #getOptions: () => RealtimeVoiceOptions;
  readonly #state: CallState;
  readonly #recorder: Recorder;
  readonly #player: Player;
  readonly #dialogue: CallDialogue;
  /**
   * The callbacks read `#socket` when they run, since it doesn't exist yet when this field is set
   * up.
   */
  readonly #audio = new AudioSendQueue({
    bufferedAmount: () => this.#socket?.bufferedAmount ?? 0,
    send: (bytes) =>
      this.#send('input_audio_buffer.append', createEventId('audio'), { audio: bytesToBase64(bytes) }),
    onDrop: (detail) => this.#trace('audio.drop', detail),
  });
  #socket: WebSocket | undefined;
  #timeout: ReturnType<typeof setTimeout> | undefined;
  /**
   * Gates recorded chunks, `interrupt` and the player's idle callback. It turns true once and
   * false again in `#end`.
   */
  #isReady = false;
  #hasEnded = false;

  constructor(getOptions: () => RealtimeVoiceOptions, state: CallState) {
    this.#getOptions = getOptions;
    this.#state = state;
    const {
      recorderFactory,
      playerFactory,
      inputSampleRate = INPUT_SAMPLE_RATE,
      outputSampleRate = OUTPUT_SAMPLE_RATE,
    } = getOptions();
    // Completes what `CallDialogue` leaves open: a response can be done while its audio is still
    // playing, and `listening` begins when the player runs dry.
    const onIdle = () =>
      this.#isReady && state.get().phase === 'assistant-speaking' && state.update({ phase: 'listening' });
    const playerOptions = { sampleRate: outputSampleRate, onIdle };
    this.#recorder = recorderFactory?.() ?? new RealtimeRecorder(inputSampleRate);
    this.#player = playerFactory?.(playerOptions) ?? new PcmStreamPlayer(playerOptions);
    // Besides telling the service, a cancel drops the microphone chunks that are still queued.
    this.#dialogue = new CallDialogue(state, this.#player, (reason, responseId) => {
      this.#send('response.cancel', createEventId(reason));
      this.#audio.clear('interrupt');
      this.#trace('response.cancel', { responseId });
    });
  }

  async connect(): Promise<void> {
    const {
      url,
      resolveUrl,
      webSocketFactory,
      connectionTimeoutMs = CONNECTION_TIMEOUT_MS,
    } = this.#getOptions();
    this.#trace('connect.start');
    // Stopped by `#becomeReady` or `#end`, so it covers the address lookup, the opening of the
    // socket and the wait for the session.
    this.#timeout = setTimeout(() => {
      this.#trace('connection.timeout');
      this.#fail({
        code: 'connection_timeout',
        message: '实时语音初始化或连接超时，请检查网络、麦克风权限与服务配置。',
      });
    }, connectionTimeoutMs);
    // Not awaited, so that a permission prompt doesn't hold up the connection. Failures of the
    // recorder or player reach `#fail` from inside.
    void this.#startMedia();
    try {
      const address = resolveUrl ? await resolveUrl() : url;
      // A hang-up or the timeout may have ended the call during the lookup. A socket opened now
      // would never be closed by `#end`.
      if (this.#hasEnded) return;
      this.#trace('service-url.ready');
      this.#listen(openSocket(address, webSocketFactory));
    } catch (error) {
      this.#fail(describeError(error));
    }
  }

  interrupt(): void {
    if (!this.#isReady) return;
    this.#dialogue.cancelResponse('cancel');
    this.#state.update({ phase: 'listening' });
  }

  setSpeakerMuted(muted: boolean): void {
    this.#player.setMuted(muted);
  }

  hangUp(): void {
    // Has to go out before `#end` closes the socket.
    this.#send('session.close', createEventId('close'));
    this.#end('client closed session');
  }

  async #startMedia(): Promise<void> {
    this.#trace('media.start');
    try {
      // Brings a choice made before this call into its new player.
      this.#player.setMuted(this.#state.get().speakerMuted);
      const isMuted = () => this.#state.get().microphoneMuted;
      const recording = this.#recorder.start({
        // Silence keeps flowing while the microphone is muted, so that the service can end the user's turn.
        onChunk: (bytes) =>
          this.#isReady && this.#audio.add(isMuted() ? new Uint8Array(bytes.length) : bytes),
        // Without these checks a late level would overwrite the 0 that muting or `#end` has set.
        onLevel: (level) => !this.#hasEnded && !isMuted() && this.#state.update({ inputLevel: level }),
      });
      await Promise.all([recording, this.#player.prepare()]);
      this.#trace('media.ready');
    } catch (error) {
      this.#trace('media.error');
      this.#fail(describeError(error));
    }
  }

  #listen(socket: WebSocket): void {
    this.#trace('socket.create');
    this.#socket = socket;
    socket.binaryType = 'arraybuffer';
    socket.onopen = () => {
      this.#trace('socket.open');
      this.#send('session.create', createEventId('session'), sessionRequest(this.#getOptions()));
    };
    socket.onmessage = ({ data }) => {
      try {
        if (!this.#hasEnded) this.#receive(parseRealtimeEvent(data));
      } catch (error) {
        // An event that can't be parsed ends the call, and so does an exception thrown while it is
        // handled.
        this.#fail(describeError(error, '无法解析实时语音事件。'));
      }
    };
    socket.onerror = () => {
      this.#trace('socket.error');
      this.#fail({ message: CONNECTION_FAILED });
    };
    // After `#end` or `onerror` this has no effect, as `#fail` lets the first outcome stand. Code
    // 1006 without a reason gives the code "1006" and the default message.
    socket.onclose = ({ code, reason }) => {
      this.#trace('socket.close', { code, reason });
      this.#fail({ code: code ? String(code) : undefined, message: reason || '实时语音连接已断开。' });
    };
  }

  #receive(event: RealtimeEvent): void {
    this.#trace('protocol.event', { eventType: event.type });
    this.#getOptions().onProtocolEvent?.(event);
    if (event.type === 'session.created' || event.type === 'session.updated') this.#becomeReady(event);
    else if (event.type === 'session.closed') this.#end('server closed session');
    else if (event.type === 'error') this.#fail(serviceError(event, '实时语音服务返回错误。'));
    else this.#dialogue.handle(event);
  }

  #becomeReady({ session }: RealtimeEvent): void {
    // Later session events must not send the greeting again or reset the phase.
    if (this.#isReady) return;
    this.#isReady = true;
    clearTimeout(this.#timeout);
    const text = textOrEmpty(this.#getOptions().greeting).trim();
    if (text) {
      const eventId = createEventId('speech');
      this.#send('speech_text_buffer.append', eventId, { text });
      this.#send('speech_text_buffer.commit', eventId);
    }
    // A greeting makes the service answer first, so the call begins in `thinking` instead of
    // `listening`.
    this.#state.update({
      phase: text ? 'thinking' : 'listening',
      sessionId: textOrEmpty(fieldsOf(session).id) || undefined,
    });
  }

  #send(type: string, eventId: string, members?: object): void {
    // A message is dropped, not kept for later, while the socket isn't open.
    if (this.#socket?.readyState === WebSocket.OPEN)
      this.#socket.send(JSON.stringify({ type, event_id: eventId, ...members }));
  }

  #fail(error: RealtimeVoiceError): void {
    if (this.#hasEnded) return;
    this.#trace('connection.failed', { code: error.code });
    this.#end(undefined, error);
  }

  #end(reason: string | undefined, error?: RealtimeVoiceError): void {
    if (this.#hasEnded) return;
    // Set before the teardown, so that callbacks fired by it find the call ended.
    this.#hasEnded = true;
    this.#isReady = false;
    clearTimeout(this.#timeout);
    this.#audio.clear('cleanup');
    this.#recorder.stop();
    this.#player.destroy();
    closeSocket(this.#socket, reason);
    // An answer that was cut off would otherwise stay "streaming" for good.
    const messages = this.#state
      .get()
      .messages.map((message) => ({ ...message, status: 'completed' as const }));
    // The mute settings are left out on purpose of this change: they and the transcript outlast
    // the call.
    this.#state.update({
      phase: error ? 'error' : 'idle',
      error,
      messages,
      sessionId: undefined,
      inputLevel: 0,
    });
  }

  #trace(type: string, detail?: object): void {
    this.#getOptions().onDebug?.({ type, detail });
  }
}
