/*
 * Renders the voice controls of a Sender in one of two layouts. Without a call it shows the
 * dictation view, the call button and the send button; during a call it shows the call's controls
 * and hands the orb to a portal. It also lends the sender to the dictation session through the
 * shared editor ref, and moves the keyboard focus when the layouts swap.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { Button } from '@ui-base/controls/primitives/button';
import { useEffect, useId, useRef } from 'react';
import { AudioIcon } from '../media/media-icons';
import type { VoiceSlotProps } from '../sender/sender-props';
import { isDictating } from './dictation/dictation-client';
import type { EditorRef, VoiceInputSession } from './dictation/use-voice-input-session';
import { type VoiceInputLook, VoiceInputView } from './dictation/voice-input';
import type { RealtimeController } from './realtime/use-realtime-call';
import { RealtimeControls } from './realtime-controls';
import { useHoldSpaceToTalk } from './use-hold-space-to-talk';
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
  // Passing no session switches the shortcut off, since the hook itself must run on each render.
  useHoldSpaceToTalk(sender.getEditor, holdSpaceToTalk && !dictation?.disabled ? dictation : undefined);
  useEffect(() => {
    editorRef.current = sender;
    return () => {
      // Another sender may have taken the ref by now, and its entry must survive this cleanup.
      if (editorRef.current === sender) editorRef.current = null;
    };
  }, [editorRef, sender]);

  const isCallShown = realtime !== undefined && realtime.presentation !== 'off';
  const callButton = useFocusHandOver(isCallShown);
  // The characters that React puts around its ids are not all allowed in a CSS name, so everything
  // but word characters is removed.
  const anchorName = `--voice-controls-${useId().replace(/\W/g, '')}`;

  if (isCallShown) {
    const controls = <RealtimeControls realtime={realtime} endButtonRef={callButton} />;
    // A null container means that the portal renders nothing yet, so the controls stay inline and
    // the call can still be ended. An undefined one counts as an overlay, because the portal then
    // falls back to the page.
    const hasOverlay = realtime.presentation === 'immersive' && portalContainer !== null;
    return (
      <div className={`${block}-actions`}>
        {!sendDisabled && <div className={`${block}-send-button`}>{sendButton}</div>}
        {hasOverlay ? <div className={`${block}-controls-anchor`} style={{ anchorName }} /> : controls}
        <VoicePortal
          realtime={realtime}
          container={portalContainer}
          controls={controls}
          anchorName={anchorName}
        />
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
          ref={callButton}
          aria-label={t('startRealtime')}
          className={`${block}-realtime-button`}
          disabled={realtime.disabled}
          onClick={realtime.actions.start}
        >
          <AudioIcon />
          {t('realtimeLabel')}
        </Button>
      )}
      <div className={`${block}-send-button`}>{sendButton}</div>
    </div>
  );
}

/** The buttons that start and end a call replace each other. Returns the ref of the one that inherits the focus. */
function useFocusHandOver(isCallShown: boolean) {
  const button = useRef<HTMLButtonElement>(null);
  const wasCallShown = useRef(isCallShown);
  // Runs after the swap, when the ref already points to the new button.
  useEffect(() => {
    // The browser moves the focus to the body when the focused button is removed. If the focus is
    // anywhere else, the user has put it there and it is left alone.
    if (wasCallShown.current !== isCallShown && document.activeElement === document.body)
      button.current?.focus({ preventScroll: true });
    wasCallShown.current = isCallShown;
  }, [isCallShown]);
  return button;
}
