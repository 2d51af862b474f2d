/*
 * Renders two icon buttons from the given controller and passes clicks back to its actions,
 * without any state of its own.
 */
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import type { Ref } from 'react';
import { CrossIcon } from '../sender/sender-icons';
import { IconButton } from './icon-button';
import type { RealtimeController } from './realtime/use-realtime-call';
import { MicrophoneIcon, MicrophoneOffIcon } from './voice-icons';

interface RealtimeControlsProps {
  realtime: RealtimeController;
  /**
   * Attached to the end button, which gives the parent access to it.
   */
  endButtonRef: Ref<HTMLButtonElement>;
}

/** The mute and end buttons of a call. */
export function RealtimeControls({ realtime, endButtonRef }: RealtimeControlsProps) {
  // The label names what a click will do, while the icon shows the present state. The click sends
  // the opposite of the value rendered here.
  const { microphoneMuted, actions } = realtime;
  const t = useAgenticTranslation('senderVoice');
  return (
    <>
      <IconButton
        variant="secondary"
        label={t(microphoneMuted ? 'unmuteMicrophone' : 'muteMicrophone')}
        onClick={() => actions.setMicrophoneMuted(!microphoneMuted)}
      >
        {microphoneMuted ? <MicrophoneOffIcon /> : <MicrophoneIcon />}
      </IconButton>
      <IconButton
        ref={endButtonRef}
        variant="secondary"
        label={t('endRealtime')}
        className="is-close"
        onClick={actions.close}
      >
        <CrossIcon />
      </IconButton>
    </>
  );
}
