/*
 * Mounts the adapter's component inside an error boundary and connects its callbacks to the
 * session. Errors caught by the boundary and errors the viewer reports take the same path,
 * session.reportError. When the session swaps in a later reading of the file, main changes but
 * Component does not, so React updates the viewer in place.
 */
import { memo, useEffect, useMemo } from 'react';
import { FULL_ADMISSION } from '../admission/preview-admission';
import { ContentResource } from '../readers/content-resource';
import type { ViewerProps } from '../viewer-props';
import type { PreviewSession } from './preview-session';
import { ViewerBoundary } from './viewer-boundary';
import type { ReadyState } from './work-state';

interface MountedViewerProps
  extends Pick<
    ViewerProps,
    'annotations' | 'capabilities' | 'env' | 'fileName' | 'locale' | 'theme' | 'viewMode'
  > {
  session: PreviewSession;
  work: ReadyState;
}

/** Memoised, so that a viewer's own reports and the host's renders do not render the viewer again. */
export const MountedViewer = memo(function MountedViewer({
  session,
  work: { Component, admission = FULL_ADMISSION, fileType, main, prepared, resources },
  annotations,
  capabilities,
  env,
  fileName,
  locale,
  theme,
  viewMode,
}: MountedViewerProps) {
  // Runs after the viewer's own effects.
  useEffect(() => session.onViewerMounted(), [session]);

  // An annotation without a viewMode is shown in every mode; one for "source" is dropped while the
  // mode is "preview" or undefined. The file type has to match in both cases.
  const shownAnnotations = useMemo(
    () =>
      annotations.filter((entry) => entry.fileType === fileType && (entry.viewMode ?? viewMode) === viewMode),
    [annotations, fileType, viewMode],
  );
  // The mode tells the viewer which of the two props it receives, content or reference. Only
  // content comes with an admission.
  const reader =
    main instanceof ContentResource
      ? ({ mode: 'content-based', content: main, admission } as const)
      : ({ mode: 'reference-based', reference: main } as const);

  return (
    <ViewerBoundary onError={session.reportError}>
      <Component
        {...reader}
        active
        annotations={shownAnnotations}
        capabilities={capabilities}
        env={env}
        fileName={fileName}
        fileType={fileType}
        locale={locale}
        theme={theme}
        viewMode={viewMode}
        resources={resources}
        prepared={prepared}
        onLoadingChange={session.onLoadingChange}
        onViewerStateChange={session.onViewerStateChange}
        registerHandle={session.registerHandle}
        reportError={session.reportError}
        fallbackToDownload={session.fallbackToDownload}
      />
    </ViewerBoundary>
  );
});
