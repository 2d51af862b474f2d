import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { useViewerConfig } from '@agent-ui/file-viewer/config/use-viewer-config';
import { classNames } from '@ui-base/text/class-names';
import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { VoiceOrb } from './orb/voice-orb';
import type { RealtimeController } from './realtime/use-realtime-call';

interface VoicePortalProps {
  realtime: RealtimeController;
  /** Null while the host's element doesn't exist yet. Without one, the orb floats above the page. */
  container: HTMLElement | null | undefined;
  /** The immersive overlay may cover the Sender, so it shows these above the element with the CSS `anchorName`. */
  controls: ReactNode;
  anchorName: string;
}

/** The orb of a running call. A click switches between the large and the small presentation. */
export function VoicePortal({ realtime, container, controls, anchorName }: VoicePortalProps) {
  const { presentation, phase, inputLevel, error, actions } = realtime;
  const t = useAgenticTranslation('senderVoice');
  const { getPrefixCls, getPopupContainer } = useViewerConfig();
  if (presentation === 'off' || container === null) return null;

  const block = getPrefixCls('sender-voice');
  const isImmersive = presentation === 'immersive';
  return createPortal(
    <>
      <div
        className={classNames(`${block}-portal`, isImmersive && 'is-immersive', container && 'is-contained')}
      >
        <button
          type="button"
          aria-label={t(isImmersive ? 'showTranscript' : 'showImmersive')}
          className={classNames(`${block}-visualizer-button`, isImmersive ? 'is-large' : 'is-small')}
          onClick={() => actions.setPresentation(isImmersive ? 'transcript' : 'immersive')}
        >
          <VoiceOrb key={presentation} phase={phase} inputLevel={inputLevel} compact={!isImmersive} />
        </button>
        {(isImmersive || error) && (
          <div role="status" className={`${block}-status`}>
            <strong>{t(`phase.${phase}`)}</strong>
            {error?.message}
          </div>
        )}
      </div>
      {isImmersive && (
        <fieldset
          aria-label={t('realtimeLabel')}
          className={`${block}-portal-controls`}
          style={{ positionAnchor: anchorName }}
        >
          {controls}
        </fieldset>
      )}
    </>,
    container ?? getPopupContainer(),
  );
}
