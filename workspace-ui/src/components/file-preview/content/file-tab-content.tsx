import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { useEffect } from 'react';
import { MediaPreview } from '../media/media-preview';
import { PreviewImageFrame } from '../media/preview-image-frame';
import { useImageCheck } from '../media/use-image-check';
import type { FilePreviewTab } from '../model/preview-tab';
import { detectMediaKind, isEmptySource } from '../model/source-kind';
import type { ContentStateHandler, ViewerSettings } from '../model/viewer-settings';
import { PreviewEmptyState, PreviewLoadingState } from '../states/state-views';

interface FileTabContentProps {
  tab: FilePreviewTab;
  viewer: ViewerSettings;
  reports: boolean;
  ready: boolean;
  onStateChange: ContentStateHandler;
  onLoadingChange(loading: boolean): void;
}

const loadViewerHost = () =>
  import('../viewer-host/file-preview-viewer').then((module) => ({ default: module.FilePreviewViewer }));

/** Chooses how a file is shown: as loading, as empty, as an image or video, or by a viewer. */
export function FileTabContent(props: FileTabContentProps) {
  const { tab, viewer, reports, ready, onStateChange, onLoadingChange } = props;
  const { source, slots, loading = false } = tab;
  const mediaKind = detectMediaKind(source);
  const imageCheck = useImageCheck(mediaKind === 'image' ? source.file : undefined);
  const exposureRef = useExposureEvent(
    viewer.viewMode === 'source' ? 'file_preview_source_show' : 'file_preview_content_show',
    { identity: `${tab.key}:${viewer.viewMode}`, enabled: ready && reports },
  );

  useEffect(() => {
    // Fetches the viewer's code beside the file. A failure shows when the viewer is needed.
    if (loading && !mediaKind) loadViewerHost().catch(() => undefined);
  }, [loading, mediaKind]);

  if ((loading && mediaKind !== 'video') || imageCheck === 'pending') {
    return slots?.loadingFallback ?? <PreviewLoadingState />;
  }
  if (!loading && isEmptySource(source)) {
    return slots?.emptyFallback ?? <PreviewEmptyState label={tab.emptyLabel} />;
  }
  // An image with too many pixels goes to the viewer, which asks first or offers the download.
  if (mediaKind && imageCheck !== 'oversized') {
    return <MediaPreview tab={tab} kind={mediaKind} reports={reports} onStateChange={onStateChange} />;
  }
  return (
    <PreviewImageFrame
      key={JSON.stringify([source.path, source.fileName, source.url])}
      elementRef={exposureRef}
    >
      <LazyComponent
        load={loadViewerHost}
        contentProps={{ tab, viewer, reports, onStateChange, onLoadingChange }}
        fallback={<PreviewLoadingState />}
        monitoringTarget="file_preview_viewer_load"
      />
    </PreviewImageFrame>
  );
}
