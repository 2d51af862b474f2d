import './video-layout.css';
import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { Button } from '@ui-base/controls/primitives/button';
import { classNames } from '@ui-base/text/class-names';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { type SyntheticEvent, useRef, useState } from 'react';
import type { VideoDetails } from '../model/preview-media';
import { usePreviewTexts } from '../model/preview-texts';
import { ExpandIcon } from './media-icons';
import { VideoDetailsPanel } from './video-details-panel';

interface VideoLayoutProps {
  address: string;
  fileName: string;
  details?: VideoDetails;
  preload: 'auto' | 'metadata';
  ready: boolean;
  onMetadata(): void;
  onData?(): void;
  onFail(): void;
}

/** The player with its transcript. Both stand in a dialog element, so that expanding doesn't restart the video. */
export function VideoLayout(props: VideoLayoutProps) {
  const { address, fileName, details, preload, ready, onMetadata, onData, onFail } = props;
  const text = usePreviewTexts();
  const dialog = useRef<HTMLDialogElement>(null);
  const video = useRef<HTMLVideoElement>(null);
  const toggle = useRef<HTMLButtonElement>(null);
  const [expanded, setExpanded] = useState(false);
  const [positionMs, setPositionMs] = useState(0);
  useEscapeLayer(expanded);

  const showAs = (isExpanded: boolean) => {
    setExpanded(isExpanded);
    toggle.current?.focus({ preventScroll: true });
  };
  const toggleExpanded = () => {
    if (dialog.current?.open) return dialog.current.close();
    dialog.current?.showModal();
    showAs(true);
  };
  // React also passes on the close event of the frame dialog inside.
  const onClose = ({ target, currentTarget }: SyntheticEvent) => target === currentTarget && showAs(false);
  const seek = (ms: number) => {
    if (video.current && ready) video.current.currentTime = ms / 1000;
  };

  const toggleLabel = expanded ? text.closePreview : text.expandVideo;
  const ToggleIcon = expanded ? RemoveIcon : ExpandIcon;
  return (
    <dialog
      ref={dialog}
      className="kx-file-preview__video-layout"
      role={expanded ? undefined : 'presentation'}
      aria-label={expanded ? fileName : undefined}
      aria-hidden={!ready || undefined}
      onClose={onClose}
    >
      <div
        className={classNames('kx-file-preview__media', details && 'kx-file-preview__media--video-details')}
        aria-busy={!ready}
      >
        {/* biome-ignore lint/a11y/useMediaCaption: a stored video has no caption track; its transcript stands beside it */}
        <video
          ref={video}
          src={address}
          controls
          controlsList={details ? 'nodownload nofullscreen' : 'nodownload'}
          preload={preload}
          aria-label={fileName}
          onLoadedMetadata={onMetadata}
          onLoadedData={onData}
          // Rounded, because a seek to a segment's start may come back a fraction of a millisecond early.
          onTimeUpdate={
            details && (({ currentTarget }) => setPositionMs(Math.round(currentTarget.currentTime * 1000)))
          }
          onError={onFail}
        />
        {details && (
          <Button
            ref={toggle}
            className="kx-file-preview__video-toggle"
            aria-label={toggleLabel}
            title={toggleLabel}
            aria-haspopup={expanded ? undefined : 'dialog'}
            disabled={!ready}
            onClick={toggleExpanded}
          >
            <ToggleIcon width={16} height={16} aria-hidden="true" />
          </Button>
        )}
      </div>
      {details && (
        <VideoDetailsPanel details={details} positionMs={positionMs} expanded={expanded} onSeek={seek} />
      )}
    </dialog>
  );
}
