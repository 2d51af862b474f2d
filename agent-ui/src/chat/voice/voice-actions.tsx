import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { Button } from '@ui-base/controls/primitives/button';
import { useEffect } from 'react';
import { AudioIcon } from '../media/media-icons';
import { CrossIcon } from '../sender/sender-icons';
import type { VoiceSlotProps } from '../sender/sender-props';
import { isDictating } from './dictation/dictation-client';
import type { EditorRef, VoiceInputSession } from './dictation/use-voice-input-session';
import { type VoiceInputLook, VoiceInputView } from './dictation/voice-input';
import { IconButton } from './icon-button';
import type { RealtimeController } from './realtime/use-realtime-call';
import { useHoldSpaceToTalk } from './use-hold-space-to-talk';
import { MicrophoneIcon, MicrophoneOffIcon } from './voice-icons';
import { VoicePortal } from './voice-portal';

export interface VoiceParts {
  editorRef: EditorRef;
  dictation?: VoiceInputSession & VoiceInputLook;
  realtime?: RealtimeController;
}

/** The Sender's voice slot: the dictation and call controls beside the send button, and the call's orb. */
export function VoiceActions({ voice, slot }: { voice: VoiceParts; slot: VoiceSlotProps }) {
  const { editorRef, dictation, realtime } = voice;
  const { sender, sendButton, sendDisabled, holdSpaceToTalk, portalContainer } = slot;
  const t = useAgenticTranslation('senderVoice');
  const block = useBlockClass('sender-voice');
  useHoldSpaceToTalk(sender.getEditor, holdSpaceToTalk && !dictation?.disabled ? dictation : undefined);
  useEffect(() => {
    editorRef.current = sender;
    return () => {
      if (editorRef.current === sender) editorRef.current = null;
    };
  }, [editorRef, sender]);

  if (realtime && realtime.presentation !== 'off') {
    const { microphoneMuted, actions } = realtime;
    return (
      <div className={`${block}-actions`}>
        {!sendDisabled && sendButton}
        <IconButton
          variant="secondary"
          label={t(microphoneMuted ? 'unmuteMicrophone' : 'muteMicrophone')}
          onClick={() => actions.setMicrophoneMuted(!microphoneMuted)}
        >
          {microphoneMuted ? <MicrophoneOffIcon /> : <MicrophoneIcon />}
        </IconButton>
        <IconButton variant="secondary" label={t('endRealtime')} className="is-close" onClick={actions.close}>
          <CrossIcon />
        </IconButton>
        <VoicePortal realtime={realtime} container={portalContainer} />
      </div>
    );
  }
  return (
    <div className={`${block}-actions`}>
      {dictation && (
        <VoiceInputView
          session={dictation}
          mode={dictation.mode}
          disabled={dictation.disabled}
          widthClassName={dictation.widthClassName}
        />
      )}
      {realtime && !(dictation && isDictating(dictation.state)) && (
        <Button
          aria-label={t('startRealtime')}
          className={`${block}-realtime-button`}
          disabled={realtime.disabled}
          onClick={realtime.actions.start}
        >
          <AudioIcon />
          {t('realtimeLabel')}
        </Button>
      )}
      {sendButton}
    </div>
  );
}
