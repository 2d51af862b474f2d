/*
 * Draws the frame of a preview: an optional toolbar and search panel above a body that holds a
 * state view, a loading view or the mounted viewer. usePreviewSession does the loading and returns
 * a snapshot, whose work state and progress decide what the body shows; the controls write back
 * through the session. The hooks run in dependency order: the registry feeds the session, its
 * snapshot feeds the view modes, and the current mode feeds the capabilities.
 */
import './file-viewer.css';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { classNames } from '@ui-base/text/class-names';
import { lazy, Suspense, useEffect, useRef } from 'react';
import { LoadingView } from './chrome/loading-view';
import { SearchPanel } from './chrome/search-panel';
import { StateView } from './chrome/state-view';
import { useFullscreen } from './chrome/use-fullscreen';
import { useViewerKeys } from './chrome/use-viewer-keys';
import { useViewerSearch } from './chrome/use-viewer-search';
import { useViewerConfig, useViewerPrefix } from './config/use-viewer-config';
import { useViewerEnvironment } from './config/viewer-environment';
import { platformViewerLocale, viewerTranslator } from './config/viewer-labels';
import { useFileDownload } from './download/use-file-download';
import type { FileViewerProps } from './file-viewer-props';
import { MountedViewer } from './lifecycle/mounted-viewer';
import { useCapabilities } from './lifecycle/use-capabilities';
import { usePreviewSession } from './lifecycle/use-preview-session';
import { useViewMode } from './lifecycle/use-view-mode';
import { isValidSource, sourceFileName } from './readers/source-details';
import { useAdapterRegistry } from './registry/use-adapter-registry';
import type { ViewerAnnotation, ViewerSelection } from './viewer-selection';

/**
 * React's lazy needs a module with a default export, so the named export is wrapped in one. The
 * import starts when the toolbar is first rendered, so a host that passes toolbar={false} doesn't
 * load it.
 */
const ViewerToolbar = lazy(async () => ({
  default: (await import('./chrome/viewer-toolbar')).ViewerToolbar,
}));

/**
 * One shared array keeps the default's identity the same across renders. A literal [] in the
 * parameter list would be new each time and defeat the memo around MountedViewer.
 */
const NO_ANNOTATIONS: readonly ViewerAnnotation[] = [];

/** Previews one file: picks an adapter for it, admits it by size, and mounts the adapter's viewer. */
export function FileViewer({
  adapters,
  source,
  resources,
  annotations = NO_ANNOTATIONS,
  viewMode,
  capabilities: hostCapabilities,
  toolbar = true,
  fullscreen: controlledFullscreen,
  locale = platformViewerLocale(),
  slots,
  loadingFallback,
  unsupportedFallback,
  className,
  style,
  downloadAction,
  onViewModeChange,
  onFullscreenChange,
  onAdmission,
  onDownload,
  onError,
  onSelectionChange,
  onStateChange,
}: FileViewerProps) {
  const rootRef = useRef<HTMLElement>(null);
  const bodyRef = useRef<HTMLDivElement>(null);
  const prefix = useViewerPrefix();
  const { theme } = useViewerConfig();
  const env = useViewerEnvironment();
  const translate = viewerTranslator(locale);
  // An invalid source has no name to read. The session makes the same check when it starts and
  // ends such a preview as unsupported.
  const fileName = isValidSource(source) ? sourceFileName(source) : undefined;

  // This function is a dependency of the two clean-up effects below, so a change of its identity
  // would itself report an empty selection to the host.
  const emitSelection = useStableCallback((selection: ViewerSelection | null) =>
    onSelectionChange?.(selection),
  );
  // Without onSelectionChange the registry receives undefined instead of a function, which tells
  // it that nobody listens for selections.
  const registry = useAdapterRegistry(adapters, {
    emitSelection: onSelectionChange && emitSelection,
    env,
    locale,
  });
  // The registry, env and translate are dependencies of the session: if the identity of one of
  // them changes between renders, the current preview stops and a new one starts.
  const { session, snapshot, retry } = usePreviewSession({ source, registry, resources, env }, translate, {
    onAdmission,
    onError,
    onStateChange,
  });
  const { work, progress } = snapshot;
  const modes = useViewMode(session, snapshot, env, { viewMode, onViewModeChange });
  const capabilities = useCapabilities(hostCapabilities, work, env, modes.current);
  const fullscreen = useFullscreen(controlledFullscreen, onFullscreenChange);
  const search = useViewerSearch(rootRef, session, snapshot);
  useViewerKeys({ rootRef, bodyRef, handle: snapshot.handle, search });

  // A failed download goes to showError, which replaces the preview with the error view even if
  // the preview had already ended, for example as unsupported.
  const saveSource = useFileDownload({ source, work, onDownload, onError: session.showError });
  const hostDownload = downloadAction ? () => downloadAction() : undefined;
  // Only undefined selects the built-in download. Another falsy downloadAction, such as null,
  // leaves download undefined, and a function replaces the built-in one and is called without
  // arguments.
  const download = downloadAction === undefined ? saveSource : hostDownload;

  // A selection ends with its preview and with its view mode.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the clean-up runs when the preview restarts
  useEffect(() => () => emitSelection(null), [session, emitSelection]);
  // The clean-up is registered only for a defined mode. Going from undefined to a first mode
  // therefore reports nothing, while a later switch from one mode to another reports null once.
  const currentMode = modes.current;
  useEffect(
    () => (currentMode === undefined ? undefined : () => emitSelection(null)),
    [currentMode, emitSelection],
  );

  // The session enters ready with progress at 0.75, so the viewer mounts while still covered and
  // inert: it has to run before it can report. The cover goes when progress becomes undefined,
  // through onLoadingChange(null) or at the end of a first mount without reports.
  const isCovered = work.state !== 'ready' || progress !== undefined;
  return (
    <section
      ref={rootRef}
      className={classNames(prefix, fullscreen.isFullscreen && 'is-fullscreen', className)}
      style={style}
      tabIndex={-1}
      data-agentic-file-viewer=""
      data-file-name={fileName}
      data-file-viewer-state={work.state}
      data-theme={theme}
    >
      {toolbar && (
        <Suspense>
          <ViewerToolbar
            session={session}
            snapshot={snapshot}
            capabilities={capabilities}
            modes={modes}
            search={search}
            fullscreen={fullscreen}
            download={download}
            translate={translate}
          />
        </Suspense>
      )}
      {search.isOpen && (
        <SearchPanel
          search={search}
          state={snapshot.viewerState.search}
          query={snapshot.searchQuery}
          translate={translate}
          onQueryChange={session.setSearchQuery}
        />
      )}
      <div ref={bodyRef} className={`${prefix}__body`}>
        {work.state === 'confirm' || work.state === 'unsupported' || work.state === 'error' ? (
          <StateView
            work={work}
            fileName={fileName}
            slots={slots}
            unsupportedFallback={unsupportedFallback}
            translate={translate}
            retry={retry}
            download={download}
          />
        ) : (
          // One loading view serves both the load and the rendering, so that it doesn't blink in between.
          <div className={`${prefix}__render-stage`}>
            {work.state === 'ready' && (
              <div
                className={`${prefix}__render-content`}
                inert={isCovered}
                aria-hidden={isCovered || undefined}
              >
                <MountedViewer
                  session={session}
                  work={work}
                  annotations={annotations}
                  capabilities={capabilities}
                  env={env}
                  fileName={fileName}
                  locale={locale}
                  theme={theme}
                  viewMode={currentMode}
                />
              </div>
            )}
            {isCovered && (
              <div className={`${prefix}__loading-overlay`}>
                <LoadingView
                  fileName={fileName}
                  state={work.state === 'ready' ? 'preparing' : work.state}
                  progress={progress}
                  onCancel={session.cancelLoading}
                  loadingFallback={loadingFallback}
                  slots={slots}
                  translate={translate}
                />
              </div>
            )}
          </div>
        )}
      </div>
    </section>
  );
}
