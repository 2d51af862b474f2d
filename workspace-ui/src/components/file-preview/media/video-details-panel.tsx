/*
 * Lays out a video's transcript and extracted frames, either as two tabs or, when expanded, with
 * the transcript under a heading. The playback position picks the current segment, and seeking
 * goes back to the caller.
 */
import { TabStrip } from '@workspace-ui/components/tab-strip/tab-strip';
import { useId, useState } from 'react';
import type { VideoDetails } from '../model/preview-media';
import { usePreviewTexts } from '../model/preview-texts';
import { VideoFrameGallery } from './video-frame-gallery';
import { VideoTranscript } from './video-transcript';

interface VideoDetailsPanelProps {
  details: VideoDetails;
  /**
   * In milliseconds, the unit of the segments' bounds.
   */
  positionMs: number;
  /** The expanded layout always shows the transcript. */
  expanded: boolean;
  onSeek(ms: number): void;
}

export function VideoDetailsPanel({ details, positionMs, expanded, onSeek }: VideoDetailsPanelProps) {
  const text = usePreviewTexts();
  const id = useId();
  // Kept when the layout expands. A chosen frames panel is then hidden but stays mounted, so its
  // gallery doesn't lose its state and reappears on collapsing.
  const [chosen, setChosen] = useState<'transcript' | 'frames'>('transcript');
  const { segments } = details;
  // A segment includes its start but not its end: with 0–1000 and 1000–2000, position 1000 selects
  // the second. In a gap between segments there is no current one.
  return (
    <div className="kx-file-preview__video-details">
      {expanded ? (
        <h2 id={`${id}-transcript`} className="kx-file-preview__video-heading">
          {text.videoTranscript}
        </h2>
      ) : (
        <TabStrip
          id={id}
          label={text.previewMode}
          className="kx-file-preview__video-tabs"
          items={[
            { key: 'transcript', label: text.videoTranscript },
            { key: 'frames', label: text.videoFrames(details.frames.length) },
          ]}
          activeKey={chosen}
          onChange={(key) => {
            setChosen(key);
            // Frames are requested when their tab is picked, not when the panel mounts.
            if (key === 'frames') details.onLoadFrames();
          }}
        />
      )}
      {(expanded || chosen === 'transcript') && (
        <VideoTranscript
          segments={segments}
          current={segments.find(({ startMs, endMs }) => startMs <= positionMs && positionMs < endMs)}
          expanded={expanded}
          labelledBy={`${id}-transcript`}
          onSeek={onSeek}
        />
      )}
      {chosen === 'frames' && (
        <div
          role="tabpanel"
          aria-labelledby={`${id}-frames`}
          className="kx-file-preview__video-panel"
          hidden={expanded}
        >
          <VideoFrameGallery details={details} />
        </div>
      )}
    </div>
  );
}
