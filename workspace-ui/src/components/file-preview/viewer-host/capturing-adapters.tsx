/*
 * Wraps the preview's adapters so that loading a viewer reports its modes and the mounted viewer's
 * handle is passed on as well.
 */
import type { AdapterFactory, LoadedViewer, ViewerAdapter } from '@agent-ui/file-viewer/viewer-adapter';
import type { ViewerHandle } from '@agent-ui/file-viewer/viewer-handle';
import type { ViewerProps } from '@agent-ui/file-viewer/viewer-props';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import type { ViewerReports } from '../model/viewer-settings';
import { createPreviewAdapters, type PreviewAdapterOptions } from './preview-adapters';

/** The preview's adapters, each of which also tells the panel its view modes and its viewer's handle. */
export function createCapturingAdapters(
  options: PreviewAdapterOptions,
  reports: ViewerReports,
): AdapterFactory[] {
  return createPreviewAdapters(options).map((factory) => (context) => capturing(factory(context), reports));
}

/**
 * The spread copies own properties only, so an adapter whose methods sit on a class prototype
 * would lose them here.
 */
function capturing(adapter: ViewerAdapter, reports: ViewerReports): ViewerAdapter {
  return {
    ...adapter,
    async load(context): Promise<LoadedViewer> {
      const { Component } = await adapter.load(context);
      // An aborted load stops here, before it can report modes for a viewer that is no longer
      // wanted.
      context.signal.throwIfAborted();
      reports.onViewModesChange(adapter.supportedViewModes ?? []);
      return { Component: withHandleCapture(Component, reports.onHandleChange) };
    },
  };
}

/**
 * Makes a new component type with each call, so it belongs in `load`; called during a render, it
 * would make React remount the viewer every time.
 */
function withHandleCapture(
  Viewer: LoadedViewer['Component'],
  onHandleChange: ViewerReports['onHandleChange'],
) {
  return (props: ViewerProps) => (
    <FilePreviewHandleCapture Viewer={Viewer} viewerProps={props} onHandleChange={onHandleChange} />
  );
}

interface HandleCaptureProps {
  Viewer: LoadedViewer['Component'];
  viewerProps: ViewerProps;
  onHandleChange: ViewerReports['onHandleChange'];
}

function FilePreviewHandleCapture({ Viewer, viewerProps, onHandleChange }: HandleCaptureProps) {
  // Keeps one identity across renders, so the viewer doesn't see a new `registerHandle` each time.
  // The panel gets the handle first, then the callback that the viewer was given.
  const registerHandle = useStableCallback((handle: ViewerHandle | null) => {
    onHandleChange(handle);
    viewerProps.registerHandle(handle);
  });
  return <Viewer {...viewerProps} registerHandle={registerHandle} />;
}
