/*
 * Connects one file tab to the file viewer: it prepares the source, the resources and the
 * adapters, and passes state and mode changes back to the panel. The callbacks of the tab and the
 * settings are wrapped in stable functions, so the memoized adapters still reach the latest props.
 * Adapters report modes and handles to a recorder, which the state handler also calls. Without a
 * source, the unsupported view takes the viewer's place.
 */
import './file-preview-viewer.css';
import { FileViewer } from '@agent-ui/file-viewer/file-viewer';
import type { WorkStateName } from '@agent-ui/file-viewer/file-viewer-props';
import { useUiLocale } from '@ui-base/language/locale-context';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { classNames } from '@ui-base/text/class-names';
import { useContext, useEffect, useMemo } from 'react';
import { isSessionMessagesFile } from '../json/session-messages';
import { useMarkdownImageGallery } from '../markdown/use-markdown-image-gallery';
import type { FilePreviewTab } from '../model/preview-tab';
import type { ContentStateHandler, LinkHandler, ViewerSettings } from '../model/viewer-settings';
import { DownloadActionContext, PreviewUnsupportedState } from '../states/state-views';
import { createCapturingAdapters } from './capturing-adapters';
import { useViewerReports } from './use-viewer-reports';
import { ViewerSlotsContext, viewerSlotsFor } from './viewer-slots';
import { useViewerResources, useViewerSource } from './viewer-source';

export interface FilePreviewViewerProps {
  tab: FilePreviewTab;
  viewer: ViewerSettings;
  /** While false, the handle and the view modes are kept back; they are passed on once it is true. */
  reports: boolean;
  onStateChange: ContentStateHandler;
  onLoadingChange(loading: boolean): void;
}

/**
 * Defined once outside the component, so the viewer gets the same object in every render.
 */
const CAPABILITIES = { download: false };

/** Runs the file viewer for one tab. A new source or adapter list restarts it, so both change only with the file. */
export function FilePreviewViewer({
  tab,
  viewer,
  reports,
  onStateChange,
  onLoadingChange,
}: FilePreviewViewerProps) {
  const { viewMode, directoryLinks } = viewer;
  const locale = useUiLocale();
  const download = useContext(DownloadActionContext);
  const source = useViewerSource(tab.source);
  const resources = useViewerResources(tab.resources);
  const recorder = useViewerReports(viewer, reports);
  const gallery = useMarkdownImageGallery();

  const onLinkClick = useStableCallback<Parameters<LinkHandler>, void>((...click) =>
    viewer.onLinkClick?.(...click),
  );
  // Without a resolver, or when it gives null or undefined, the image keeps its original `src`.
  const resolveImage = useStableCallback(
    async (src: string) => (await tab.resolveImage?.(src, tab.source)) ?? src,
  );
  const trustsImages = useStableCallback(async () => tab.trustsImages?.() ?? true);
  // The stable `onLinkClick` exists even when the host has no handler, so this flag decides
  // whether the adapters get it. A new handler leaves the adapter list alone; only gaining or
  // losing one rebuilds it.
  const handlesLinks = viewer.onLinkClick !== undefined;
  const sessionMessages = isSessionMessagesFile(tab.source);
  // Read out of the source so that the memo depends on the value, not on the identity of
  // `tab.source`.
  const { keepsLineEnds } = tab.source;
  const adapters = useMemo(
    () =>
      createCapturingAdapters(
        {
          directoryLinks,
          sessionMessages,
          onLinkClick: handlesLinks ? onLinkClick : undefined,
          onImageClick: gallery.open,
          resolveImage,
          trustsImages,
          keepsLineEnds,
        },
        recorder,
      ),
    [
      directoryLinks,
      sessionMessages,
      handlesLinks,
      onLinkClick,
      gallery.open,
      resolveImage,
      trustsImages,
      keepsLineEnds,
      recorder,
    ],
  );

  const forwardState = useStableCallback((state: WorkStateName) => {
    // The download view looks the same in every mode.
    if (state === 'unsupported') recorder.onViewModesChange([]);
    // An adapter reports its modes only after its viewer has loaded, which may not have happened
    // in these states. The recorder is called before the panel hears of the state.
    if (state === 'confirm' || state === 'error') recorder.settleViewModes();
    onStateChange(state);
  });
  // With no source there is no `FileViewer` to report a state, so the effect reports it in its
  // place.
  useEffect(() => {
    if (!source) forwardState('unsupported');
  }, [source, forwardState]);

  // This return has to stay below the hooks, since their order must not change when a source
  // appears or goes away.
  if (!source) return tab.slots?.unsupportedFallback ?? <PreviewUnsupportedState />;
  // Text was decoded and perhaps cut short on its way here, so saving it would not give the file.
  const downloadAction = source.kind === 'text' ? (download?.run ?? null) : undefined;
  // A text source passes the tab's own download, or null if there is none; other kinds pass
  // undefined, which equals leaving the prop out. The key remounts the viewer for another tab. A
  // directory's levels have keys of their own, such as "docs::intro", while the levels of a file
  // tab share one. Modes other than preview and source are not passed on.
  return (
    <ViewerSlotsContext value={{ slots: tab.slots, onLoadingChange }}>
      <FileViewer
        key={tab.key}
        className={classNames(
          'kx-file-preview__viewer',
          viewMode === 'source' && 'kx-file-preview__viewer--source',
        )}
        adapters={adapters}
        source={source}
        resources={resources}
        locale={locale}
        viewMode={viewMode}
        toolbar={false}
        capabilities={CAPABILITIES}
        slots={viewerSlotsFor(tab.slots)}
        unsupportedFallback={tab.slots?.unsupportedFallback}
        downloadAction={downloadAction}
        onViewModeChange={(mode) =>
          (mode === 'preview' || mode === 'source') && viewer.onViewModeChange(mode)
        }
        onStateChange={forwardState}
      />
      {gallery.dialog}
    </ViewerSlotsContext>
  );
}
