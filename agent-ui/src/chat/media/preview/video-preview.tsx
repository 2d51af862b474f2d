/*
 * Plays a video at once and shows its length beneath it after a prefix, either the caller's or a
 * translated default.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { useState } from 'react';
import { videoDurationLabel } from '../durations';

export function VideoPreview({ src, labelPrefix }: { src: string; labelPrefix?: string }) {
  const t = useAgenticTranslation('preview');
  const block = useBlockClass('preview-video');
  // Stays empty while the duration is unknown or endless, which hides the label; each duration
  // change of the element updates it.
  const [label, setLabel] = useState('');
  return (
    <div className={block}>
      {/* biome-ignore lint/a11y/useMediaCaption: the user's own attachment has no captions */}
      <video
        src={src}
        autoPlay
        playsInline
        preload="metadata"
        onDurationChange={({ currentTarget }) => setLabel(videoDurationLabel(currentTarget.duration))}
      />
      {label && <div>{`${labelPrefix ?? t('video.defaultLabelPrefix')} ${label}`}</div>}
    </div>
  );
}
