/*
 * Loads one image or video and tells the caller whether it is ready, failed or unsupported. The
 * address comes from the tab's source, and the outcome reported by the media element is stored
 * together with that address. From this follow the loading view, the error view with its retry,
 * and the monitoring of the load.
 */
import './media-preview.css';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { useEffect, useState } from 'react';
import type { FilePreviewTab } from '../model/preview-tab';
import type { MediaKind } from '../model/source-kind';
import type { ContentStateHandler } from '../model/viewer-settings';
import { PreviewLoadFailedState, PreviewLoadingState, PreviewUnsupportedState } from '../states/state-views';
import { PreviewImage } from './preview-image';
import { PreviewImageFrame } from './preview-image-frame';
import { useMediaAddress } from './use-media-address';
import { useMediaLoadSpan } from './use-media-load-span';
import { VideoLayout } from './video-layout';

interface MediaPreviewProps {
  tab: FilePreviewTab;
  kind: MediaKind;
  /**
   * Gates both the load span and the exposure event; the media is shown either way.
   */
  reports: boolean;
  onStateChange: ContentStateHandler;
}

/** How the load of one address went. It says nothing about any other address. */
interface MediaState {
  /**
   * The address that the other fields belong to.
   */
  address?: string;
  metadataLoaded?: boolean;
  loaded?: boolean;
  error?: Error;
}

/** Shows an image or a video with the browser's own elements. */
export function MediaPreview({ tab, kind, reports, onStateChange }: MediaPreviewProps) {
  const { source, slots, loading = false } = tab;
  const { address, isBlob } = useMediaAddress(source, kind, loading);
  const [attempt, setAttempt] = useState(0);
  const [state, setState] = useState<MediaState>({});
  // An outcome counts only for the address it was recorded for. When the source changes from A to
  // B, the first render with B already starts from the defaults, so an error of A can't show over
  // B.
  const {
    metadataLoaded = false,
    loaded = false,
    error,
  } = state.address === address ? state : ({} as MediaState);
  useMediaLoadSpan({ kind, address, attempt, active: reports, ready: loaded || metadataLoaded, error });
  const exposureRef = useExposureEvent('file_preview_content_show', {
    identity: address,
    enabled: loaded && reports,
  });

  // A blob has no address during its first render, because that is made in a layout effect.
  // Without the `isBlob` test such a file would briefly be reported as unsupported.
  const hasNothing = !loading && !isBlob && !address;
  useEffect(() => {
    if (hasNothing) onStateChange('unsupported');
  }, [hasNothing, onStateChange]);

  // Replaces the whole state, so an earlier `metadataLoaded` is dropped; `loaded` keeps the span's
  // ready condition true.
  const onReady = () => {
    setState({ address, loaded: true });
    onStateChange('ready');
  };
  const onFail = () => {
    const failure = new Error('Media resource could not be loaded');
    setState({ address, error: failure });
    onStateChange('error', failure);
  };
  // The error view has replaced the media element, so clearing the state mounts a new element,
  // which loads the same address again. The higher attempt makes the load span treat this as a
  // retry.
  const retry = () => {
    onStateChange('loading', undefined, 'retry');
    setState({});
    setAttempt(attempt + 1);
  };

  if (error) return <PreviewLoadFailedState fallback={slots?.errorFallback} onRetry={retry} />;
  if (hasNothing) return slots?.unsupportedFallback ?? <PreviewUnsupportedState />;
  // The loading view stands beside the media element rather than instead of it, since the element
  // must be mounted to load. A video with a plain URL is ready at its metadata; for a blob,
  // metadata only completes the load span, and readiness waits for the first data.
  return (
    <PreviewImageFrame elementRef={exposureRef}>
      {!loaded && (
        <div className="kx-file-preview__media-loading">
          {slots?.loadingFallback ?? <PreviewLoadingState />}
        </div>
      )}
      {address && kind === 'image' && (
        <div className="kx-file-preview__media" aria-busy={!loaded}>
          <PreviewImage
            key={`${tab.key} ${address}`}
            image={{ key: tab.key, name: source.fileName, src: address }}
            loadImageGallery={tab.loadImageGallery}
            reports={reports}
            onReady={onReady}
            onFail={onFail}
          />
        </div>
      )}
      {address && kind === 'video' && (
        <VideoLayout
          key={address}
          address={address}
          fileName={source.fileName}
          details={tab.videoDetails}
          preload={isBlob ? 'auto' : 'metadata'}
          ready={loaded}
          // A blob's first frame comes at once, so the player appears with a picture.
          onMetadata={isBlob ? () => setState({ address, metadataLoaded: true }) : onReady}
          onData={isBlob ? onReady : undefined}
          onFail={onFail}
        />
      )}
    </PreviewImageFrame>
  );
}
