/*
 * Lists video frames as thumbnails and enlarges the chosen one in a dialog that pages through the
 * usable frames. Image errors are remembered here and also passed to the caller; both kinds of
 * failure turn a thumbnail into an empty box and take the frame out of the paging. Retrying clears
 * the local record and asks the caller to load again.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { useState } from 'react';
import type { VideoDetails, VideoFrame } from '../model/preview-media';
import { usePreviewTexts } from '../model/preview-texts';
import { ImageDialog, ImageNavigationArrows } from './image-dialog';

/** The frames extracted from a video, as thumbnails that open in a dialog. */
export function VideoFrameGallery({ details }: { details: VideoDetails }) {
  const { frames, framesLoading, onLoadFrames, onFrameError } = details;
  const text = usePreviewTexts();
  // Holds sources rather than frame ids, so a frame that comes back with a new source gets another
  // chance.
  const [brokenSources, setBrokenSources] = useState<readonly string[]>([]);
  // An id stays valid when the list around the frame changes, which an index wouldn't.
  const [shownId, setShownId] = useState<string>();
  if (frames.length === 0) return <p className="kx-file-preview__video-note">{text.videoNoFrames}</p>;

  const hasFailed = ({ failed, src }: VideoFrame) =>
    failed || (src !== undefined && brokenSources.includes(src));
  // Paging skips frames without a usable picture. If B has failed among A, B and C, the next step
  // from A leads to C.
  const viewable = frames.filter((frame) => frame.src && !hasFailed(frame));
  // The index is -1 when no frame is chosen or the chosen one is no longer viewable. `shown` is
  // then undefined and the dialog isn't rendered.
  const index = viewable.findIndex(({ id }) => id === shownId);
  const shown = viewable[index];
  const stepTo = (frame?: VideoFrame) => frame && (() => setShownId(frame.id));
  const previous = stepTo(viewable[index - 1]);
  const next = stepTo(viewable[index + 1]);

  // Serves the thumbnail and the enlarged image alike. A failure of the shown frame also clears
  // the choice, so the dialog doesn't open by itself if the frame becomes viewable later.
  const fail = ({ id, src = '' }: VideoFrame) => {
    setBrokenSources((sources) => [...sources, src]);
    if (id === shownId) setShownId(undefined);
    onFrameError(id, src);
  };
  // Forgetting the broken sources mounts their thumbnails again. Frames that the caller itself
  // marked as failed stay empty until it supplies new data.
  const retry = () => {
    setBrokenSources([]);
    onLoadFrames();
  };

  return (
    <>
      {framesLoading && (
        <p role="status" className="kx-file-preview__video-note">
          {text.loading}
        </p>
      )}
      <ul className="kx-file-preview__video-frames" aria-busy={framesLoading}>
        {frames.map((frame) => (
          <li key={frame.id}>
            {frame.src && !hasFailed(frame) ? (
              <button
                type="button"
                className="kx-file-preview__video-frame"
                aria-label={`${text.previewImage}: ${frame.name}`}
                onClick={() => setShownId(frame.id)}
              >
                <img src={frame.src} alt="" loading="lazy" onError={() => fail(frame)} />
              </button>
            ) : (
              <div className="kx-file-preview__video-frame" />
            )}
            <span className="kx-file-preview__video-frame-name" title={frame.name}>
              {frame.name}
            </span>
          </li>
        ))}
      </ul>
      {!framesLoading && frames.some(hasFailed) && (
        <p className="kx-file-preview__video-note">
          {text.loadFailed}{' '}
          <Button size="small" onClick={retry}>
            {text.retry}
          </Button>
        </p>
      )}
      {shown && (
        <ImageDialog
          label={shown.name || text.previewImage}
          className="kx-file-preview__frame-dialog"
          onPrevious={previous}
          onNext={next}
          onClose={() => setShownId(undefined)}
        >
          <img src={shown.src} alt={shown.name} onError={() => fail(shown)} />
          <p className="kx-file-preview__image-dialog-caption">{shown.name}</p>
          {viewable.length > 1 && <ImageNavigationArrows onPrevious={previous} onNext={next} />}
        </ImageDialog>
      )}
    </>
  );
}
