/*
 * Drives a voice call from the start button to its end and passes on what is said. A start runs
 * the preparations, then resets the messages, records a new call and connects the client. From
 * then on, changes in the client's state go through the transcript forwarder, which compares the
 * messages with what the call has already reported. The refs hold the call and the start in
 * progress, so that asynchronous steps can tell whether they are still wanted.
 */
import { thrownMessage } from '@shared/thrown-values';
import { useObservable } from '@ui-base/state/use-observable';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect, useRef, useState } from 'react';
import type { RealtimeVoiceError, RealtimeVoiceMessage, RealtimeVoiceOptions } from './realtime-types';
import { RealtimeVoiceClient } from './realtime-voice-client';
import { type CreateMessage, mergeVoiceMessage, type VoiceChatEntry } from './voice-chat-entries';

/** "immersive" floats a large orb with the controls; "transcript" floats a small orb and leaves the chat visible. */
type VoicePresentation = 'off' | 'immersive' | 'transcript';

export interface RealtimeCallOptions {
  sessionOptions?: RealtimeVoiceOptions;
  /** A change ends the call. */
  conversationKey?: string;
  initialPresentation?: VoicePresentation;
  chat?: {
    setMessages?(update: (entries: VoiceChatEntry[]) => VoiceChatEntry[]): void;
    isRequesting?: boolean;
    abort?(): void;
  };
  /** Receives every change of the transcript. When it is given, the chat's list isn't touched. */
  onTranscript?(change: Omit<RealtimeVoiceMessage, 'id'> & { callId: string; messageId: string }): void;
  createMessage?: CreateMessage;
  messageIdPrefix?: string;
  /**
   * Awaited before the client connects. If it throws or rejects, no call is made and the error is
   * shown instead.
   */
  beforeStart?(): unknown;
  /**
   * Blocks new starts only; a running call goes on.
   */
  disabled?: boolean;
}

interface Call {
  id: string;
  sequence: number;
  conversationKey: string | undefined;
  /** The text and status last reported for each message. */
  reported: Map<string, string>;
}

export type RealtimeController = ReturnType<typeof useRealtimeCall>;

/** Starts and ends calls for one conversation, and forwards their transcripts. `onStart` runs before each call. */
export function useRealtimeCall(options: RealtimeCallOptions, onStart: () => void) {
  const { conversationKey, disabled = false } = options;
  const getSessionOptions = useStableCallback(() => options.sessionOptions ?? {});
  const [client] = useState(() => new RealtimeVoiceClient(getSessionOptions));
  const { phase, error, inputLevel, microphoneMuted } = useObservable(client.state);
  const [presentation, setPresentation] = useState(options.initialPresentation ?? 'off');
  const [startError, setStartError] = useState<RealtimeVoiceError>();
  const call = useRef<Call>(undefined);
  const callCount = useRef(0);
  // Identifies the start that is still preparing. Ending the call clears it, which makes that
  // start give up after its await.
  const starting = useRef<symbol>(undefined);

  const forwardTranscript = useStableCallback(() => {
    const { current } = call;
    // Right after a change of conversation the old call may still be recorded here, and its text
    // must not land in the new chat.
    if (!current || current.conversationKey !== conversationKey) return;
    const { onTranscript, chat, createMessage, messageIdPrefix = 'voice' } = options;
    for (const message of client.state.getSnapshot().messages) {
      const { id, role, text, status } = message;
      // The whole list is walked on each notification, so unchanged messages are skipped.
      // "streaming Hel" followed by "streaming Hello" is reported twice, a repeated "streaming
      // Hello" once.
      if (current.reported.get(id) === `${status} ${text}`) continue;
      current.reported.set(id, `${status} ${text}`);
      if (onTranscript) onTranscript({ callId: current.id, messageId: id, role, text, status });
      else
        chat?.setMessages?.((entries) =>
          mergeVoiceMessage(entries, message, `${messageIdPrefix}-${current.sequence}`, createMessage),
        );
    }
  });
  useEffect(() => client.state.subscribe(forwardTranscript), [client, forwardTranscript]);

  const endCall = useStableCallback(() => {
    starting.current = undefined;
    // Disconnects while the call is still recorded, so that a last transcript change published
    // during the disconnect can be forwarded.
    client.disconnect();
    call.current = undefined;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another conversation ends the call
  useEffect(() => endCall, [endCall, conversationKey]);
  const [shownKey, setShownKey] = useState(conversationKey);
  // Resetting state during render makes React render again at once, before the old conversation's
  // orb or error can appear under the new key.
  if (shownKey !== conversationKey) {
    setShownKey(conversationKey);
    setPresentation('off');
    setStartError(undefined);
  }

  const start = async () => {
    if (disabled || starting.current || client.isInCall) return;
    const attempt = Symbol();
    starting.current = attempt;
    setStartError(undefined);
    let failure: RealtimeVoiceError | undefined;
    try {
      onStart();
      if (options.chat?.isRequesting) options.chat.abort?.();
      await options.beforeStart?.();
    } catch (cause) {
      failure = { message: thrownMessage(cause) };
    }
    // The call was closed, or closed and started again, during the await. A fresh symbol per
    // attempt tells these cases apart.
    if (starting.current !== attempt) return;
    starting.current = undefined;
    setStartError(failure);
    // Also set after a failure, because the overlay is where the error message appears.
    setPresentation('immersive');
    if (failure) return;
    // The new call starts with an empty record, so leftover messages would be forwarded again as
    // its own.
    client.clearMessages();
    // Recorded before connecting, since the forwarder drops messages without a call. The sequence
    // keeps entry ids of different calls apart: "voice-1-…", then "voice-2-…".
    call.current = {
      id: crypto.randomUUID(),
      sequence: ++callCount.current,
      conversationKey,
      reported: new Map(),
    };
    await client.connect();
  };
  const close = () => {
    endCall();
    setStartError(undefined);
    setPresentation('off');
  };

  return {
    disabled,
    presentation,
    inputLevel,
    microphoneMuted,
    error: startError ?? error,
    phase: startError ? ('error' as const) : phase,
    actions: {
      start,
      close,
      setPresentation,
      interrupt: () => client.interrupt(),
      /** Returns whether the text was sent, which it never is: a call takes no typed input. */
      sendText: (_text: string) => false,
      setMicrophoneMuted: (muted: boolean) => client.setMicrophoneMuted(muted),
      setSpeakerMuted: (muted: boolean) => client.setSpeakerMuted(muted),
    },
  };
}
