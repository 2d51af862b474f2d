import { formatClock } from '@agent-ui/chat/media/durations';
import { useLayoutEffect, useRef } from 'react';
import type { TranscriptSegment } from '../model/preview-media';
import { usePreviewTexts } from '../model/preview-texts';

interface VideoTranscriptProps {
  segments: readonly TranscriptSegment[];
  current?: TranscriptSegment;
  expanded: boolean;
  labelledBy: string;
  onSeek(ms: number): void;
}

/** Follows the playback, unless the mouse is over it: the user is then reading or about to click. */
export function VideoTranscript({ segments, current, expanded, labelledBy, onSeek }: VideoTranscriptProps) {
  const text = usePreviewTexts();
  const panel = useRef<HTMLElement>(null);
  const isHovered = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these moves the current line
  useLayoutEffect(() => {
    if (panel.current && !isHovered.current) revealCurrent(panel.current);
  }, [current, segments, expanded]);

  return (
    <section
      ref={panel}
      role={expanded ? undefined : 'tabpanel'}
      aria-labelledby={labelledBy}
      className="kx-file-preview__video-panel"
      onPointerEnter={({ pointerType }) => {
        isHovered.current = pointerType === 'mouse';
      }}
      onPointerLeave={() => {
        isHovered.current = false;
      }}
    >
      {segments.length === 0 && <p className="kx-file-preview__video-note">{text.videoNoTranscript}</p>}
      <ol className="kx-file-preview__video-transcript">
        {segments.map((segment, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: segments have no id and are never reordered
          <li key={index}>
            <button
              type="button"
              aria-current={segment === current || undefined}
              onClick={() => onSeek(segment.startMs)}
            >
              <span className="kx-file-preview__video-time">
                {segment.speaker || text.videoSpeaker} · {formatClock(segment.startMs / 1000)}–
                {formatClock(segment.endMs / 1000)}
              </span>
              <span>{segment.text}</span>
            </button>
          </li>
        ))}
      </ol>
    </section>
  );
}

/** Scrolls the panel alone; `scrollIntoView` would move the page around it as well. */
function revealCurrent(panel: HTMLElement): void {
  const item = panel.querySelector('[aria-current]')?.getBoundingClientRect();
  if (!item) return;
  const view = panel.getBoundingClientRect();
  if (item.top < view.top || item.height > view.height) panel.scrollTop += item.top - view.top;
  else if (item.bottom > view.bottom) panel.scrollTop += item.bottom - view.bottom;
}
