/*
 * Joins dictation and realtime calls into one controller and lets only one of them use the voice
 * input at a time. Both hooks run even when their options are missing, as hooks must, but an
 * unconfigured part is left out of the result.
 */
import { useRef } from 'react';
import type { VoiceSlot } from '../sender/sender-props';
import { isDictating } from './dictation/dictation-client';
import {
  type EditorRef,
  useVoiceInputSession,
  type VoiceInputOptions,
} from './dictation/use-voice-input-session';
import type { VoiceInputLook } from './dictation/voice-input';
import { type RealtimeCallOptions, useRealtimeCall } from './realtime/use-realtime-call';
import { VoiceActions, type VoiceParts } from './voice-actions';

export interface VoiceOptions {
  dictation?: VoiceInputOptions & VoiceInputLook;
  realtime?: RealtimeCallOptions;
}

/** Returns the controller for a Sender's `voice` prop. Starting dictation ends a call, and the other way round. */
export function useVoice(options: VoiceOptions): VoiceParts & VoiceSlot {
  const editorRef: EditorRef = useRef(null);
  const { state, actions } = useVoiceInputSession(editorRef, options.dictation ?? {});
  // Runs at the beginning of each start, before the call's own preparations.
  const realtime = useRealtimeCall(options.realtime ?? {}, () => isDictating(state) && actions.cancel());

  const { disabled = false, mode = 'visual', widthClassName } = options.dictation ?? {};
  const start = () => {
    if (disabled) return;
    // Closing also withdraws a call that is still preparing, which would otherwise connect during
    // the dictation.
    realtime.actions.close();
    actions.start();
  };
  const voice: VoiceParts = {
    editorRef,
    dictation: options.dictation && { state, actions: { ...actions, start }, disabled, mode, widthClassName },
    realtime: options.realtime && realtime,
  };
  return { ...voice, renderSlot: (slot) => <VoiceActions voice={voice} slot={slot} /> };
}
