/*
 * Follows one call as a small state machine: transcription events drive the user's side, response
 * events the assistant's. Both write to the shared snapshot through `CallState`. A response event
 * must first pass `#admit`, which lets one response at a time through and refuses cancelled ones.
 * When the user starts to speak during an answer, `cancelResponse` marks it as cancelled, tells
 * the service and silences the player.
 */
import { textOrEmpty } from '@ui-base/records/plain-object';
import type { Player } from '../audio/pcm-stream-player';
import { createEventId, serviceError } from './realtime-protocol';
import type { RealtimeEvent, RealtimeVoiceMessage, RealtimeVoiceSnapshot } from './realtime-types';

export interface CallState {
  get(): RealtimeVoiceSnapshot;
  update(changes: Partial<RealtimeVoiceSnapshot>): void;
}

type CancelReason = 'barge_in' | 'cancel';

const TRANSCRIPTION = 'conversation.item.input_audio_transcription.';

/** Turns the events of one call into its phase and transcript, and decides which audio is played. */
export class CallDialogue {
  readonly #state: CallState;
  readonly #player: Player;
  readonly #sendCancel: (reason: CancelReason, responseId: string | undefined) => void;
  /** Kept for the whole call, because a cancelled response's audio may still arrive at any time. */
  readonly #cancelledIds = new Set<string>();
  /**
   * The message being transcribed. Events without an `item_id` belong to it until a `completed` or
   * `failed` step clears it.
   */
  #userId: string | undefined;
  #assistantId: string | undefined;
  /**
   * Claimed by the first admitted response id and released by `response.done` or a cancel.
   */
  #activeResponseId: string | undefined;

  constructor(
    state: CallState,
    player: Player,
    sendCancel: (reason: CancelReason, responseId: string | undefined) => void,
  ) {
    this.#state = state;
    this.#player = player;
    this.#sendCancel = sendCancel;
  }

  handle(event: RealtimeEvent): void {
    // The pattern is tested before `#admit`, because `#admit` may claim the active response and
    // other event types must not do that.
    if (event.type.startsWith(TRANSCRIPTION))
      this.#handleTranscription(event.type.slice(TRANSCRIPTION.length), event);
    else if (/^response\.(output_|done$)/.test(event.type) && this.#admit(textOrEmpty(event.response_id)))
      this.#handleResponse(event);
  }

  cancelResponse(reason: CancelReason): void {
    // After `response.done` the audio may still be playing, and then only `#assistantId` names the
    // response.
    const responseId = this.#activeResponseId ?? this.#assistantId;
    if (responseId) this.#cancelledIds.add(responseId);
    this.#sendCancel(reason, responseId);
    this.#player.stop();
    // The blank text keeps what was written so far and just ends the streaming.
    if (this.#assistantId) this.#write(this.#assistantId, 'assistant', '', 'completed');
    this.#assistantId = undefined;
    this.#activeResponseId = undefined;
  }

  #handleTranscription(step: string, event: RealtimeEvent): void {
    // `started` never reuses the previous id, so that a new turn gets its own message.
    const id = textOrEmpty(event.item_id) || (step !== 'started' && this.#userId) || createEventId('user');
    this.#userId = step === 'completed' || step === 'failed' ? undefined : id;
    if (step === 'started') {
      const { phase } = this.#state.get();
      // The phase alone isn't enough: after `response.output_audio.done` it can be `listening`
      // while the response is still active.
      if (this.#activeResponseId || phase === 'thinking' || phase === 'assistant-speaking')
        this.cancelResponse('barge_in');
      else this.#player.stop();
      this.#state.update({ phase: 'user-speaking', error: undefined });
    } else if (step === 'delta') {
      // A user delta replaces the text, unlike the assistant's, which is appended: "one" and then
      // "one two" give "one two".
      this.#write(id, 'user', textOrEmpty(event.delta), 'streaming');
      this.#state.update({ phase: 'user-speaking' });
    } else if (step === 'completed') {
      this.#write(id, 'user', textOrEmpty(event.transcript ?? event.text), 'completed');
      this.#state.update({ phase: 'thinking' });
    } else if (step === 'failed') {
      this.#write(id, 'user', '', 'completed');
      this.#state.update({ phase: 'listening', error: serviceError(event, '没有识别出这段语音。') });
    }
  }

  #admit(responseId: string): boolean {
    // Without an id there is nothing to compare, so the event passes and claims nothing.
    if (!responseId) return true;
    if (this.#cancelledIds.has(responseId)) return false;
    this.#activeResponseId ??= responseId;
    return this.#activeResponseId === responseId;
  }

  #handleResponse({ type, response_id, delta, text }: RealtimeEvent): void {
    const id = textOrEmpty(response_id) || this.#assistantId || createEventId('assistant');
    this.#assistantId = id;
    switch (type) {
      case 'response.output_text.delta':
        this.#write(id, 'assistant', this.#textOf(id) + textOrEmpty(delta), 'streaming');
        // Text can arrive while audio is already playing, and must not set the phase back.
        if (this.#state.get().phase !== 'assistant-speaking') this.#state.update({ phase: 'thinking' });
        break;
      case 'response.output_text.done':
        this.#write(id, 'assistant', textOrEmpty(text), 'completed');
        break;
      case 'response.output_audio.started':
      case 'response.output_audio.delta':
        if (textOrEmpty(delta)) this.#player.push(textOrEmpty(delta));
        this.#state.update({ phase: 'assistant-speaking' });
        break;
      case 'response.output_audio.done':
      case 'response.done':
        if (type === 'response.done') this.#activeResponseId = undefined;
        this.#write(id, 'assistant', '', 'completed');
        // If audio is still queued, the phase stays as it is until the player's `onIdle` callback
        // in `RealtimeCall` changes it.
        if (!this.#player.hasPendingAudio()) this.#state.update({ phase: 'listening' });
    }
  }

  #textOf(id: string): string {
    return this.#state.get().messages.find((message) => message.id === id)?.text ?? '';
  }

  /** A blank text keeps the message's present text. A message without any text isn't listed. */
  #write(
    id: string,
    role: RealtimeVoiceMessage['role'],
    text: string,
    status: RealtimeVoiceMessage['status'],
  ): void {
    const message = { id, role, status, text: text.trim() ? text : this.#textOf(id) };
    if (!message.text) return;
    const { messages } = this.#state.get();
    const index = messages.findIndex((other) => other.id === id);
    // Both branches build a new array, so snapshots handed out earlier stay unchanged, and a known
    // message keeps its place.
    this.#state.update({ messages: index < 0 ? [...messages, message] : messages.with(index, message) });
  }
}
