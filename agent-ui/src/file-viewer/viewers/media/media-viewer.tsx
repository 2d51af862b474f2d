/*
 * Shows an audio or video resource in the player and, while the selection tool is active, a rail
 * for marking time ranges. Once there is a URL, the player is mounted and reports back: its
 * metadata ends the loading state, and its duration makes the selection tool ready. Ranges from
 * the rail leave through emitSelection. The URL hook and the player share one failure callback,
 * which falls back to a download.
 */
import './media-viewer.css';
import { useState } from 'react';
import { type SelectionToolOptions, useSelectionTool } from '../../annotations/use-selection-tool';
import { useViewerPrefix } from '../../config/use-viewer-config';
import { viewerTranslator } from '../../config/viewer-labels';
import { useResourceURL } from '../../readers/use-resource-url';
import { useRendererLoading } from '../../use-renderer-loading';
import type { ReferenceViewerProps, ViewerComponent } from '../../viewer-props';
import type { EmitSelection, SelectionRect } from '../../viewer-selection';
import { MediaPlayer } from './media-player';
import type { TimeRange } from './media-ranges';
import { MediaSelectionRail } from './media-selection-rail';

export interface MediaViewerOptions {
  /**
   * The tool is available only if `enabled` is exactly true and the viewer was created with an
   * emitSelection callback.
   */
  selectionTool?: SelectionToolOptions;
}

interface MediaViewerProps {
  viewer: ReferenceViewerProps;
  tool: SelectionToolOptions;
  emitSelection: EmitSelection | undefined;
}

/**
 * Binds the options to a new component. Keep the result and do not call this while rendering:
 * React would see a different component type each time and mount the viewer again, losing its
 * state.
 */
export function createMediaViewerComponent(
  { selectionTool = {} }: MediaViewerOptions = {},
  emitSelection?: EmitSelection,
): ViewerComponent<ReferenceViewerProps> {
  return (props) => <MediaViewer viewer={props} tool={selectionTool} emitSelection={emitSelection} />;
}

function MediaViewer({ viewer, tool, emitSelection }: MediaViewerProps) {
  const { fallbackToDownload, fileName, fileType, locale, reference, theme, viewMode } = viewer;
  const { onLoadingChange, onViewerStateChange, registerHandle } = viewer;
  const block = `${useViewerPrefix()}-media`;
  // Either the file type or the name can make it audio; the rest counts as video. The extension
  // may be followed by a query or a fragment, so `talk.MP3?v=2` is audio, while `talk.mp3.mp4` is
  // video.
  const kind = fileType === 'audio' || /\.(mp3|wav)($|[?#])/i.test(fileName ?? '') ? 'audio' : 'video';
  const fail = () => fallbackToDownload('media-error');
  const url = useResourceURL(reference, fail);
  const [hasMetadata, setHasMetadata] = useState(false);
  // In seconds. It stays 0 while the length is unknown or endless, and the selection tool is then
  // given `ready: false`.
  const [duration, setDuration] = useState(0);
  useRendererLoading(onLoadingChange, !hasMetadata);

  const isSelecting = useSelectionTool({
    available: tool.enabled === true && emitSelection !== undefined,
    ready: duration > 0,
    defaultActive: tool.defaultActive ?? false,
    label: tool.label ?? 'Range select',
    // Withdraws the selection from the receiver. The ranges themselves are state of the rail and
    // are lost when it unmounts, so the tool starts empty the next time.
    onDeactivate: () => emitSelection?.(null),
    onViewerStateChange,
    registerHandle,
  });

  // Removing the last range sends null instead of a selection without ranges. The payload holds
  // the times in seconds, and the anchor only says where they are on screen.
  function reportRanges(ranges: TimeRange[], rects: SelectionRect[]): void {
    const payload = { duration, mediaType: kind, ranges, type: 'media-ranges' };
    emitSelection?.(ranges.length > 0 ? { anchor: { rects }, fileType, payload, viewMode } : null);
  }

  return (
    <section
      className={block}
      aria-label={fileName}
      data-file-viewer-media=""
      data-media-kind={kind}
      data-selection-active={isSelecting || undefined}
      data-theme={theme}
    >
      {url && (
        <div className={kind === 'audio' ? `${block}__audio` : `${block}__stage`}>
          <MediaPlayer
            kind={kind}
            url={url}
            locale={locale}
            onMetadata={() => setHasMetadata(true)}
            onDuration={setDuration}
            onError={fail}
          />
        </div>
      )}
      {isSelecting && (
        <MediaSelectionRail
          block={block}
          duration={duration}
          translate={viewerTranslator(locale)}
          onChange={reportRanges}
        />
      )}
    </section>
  );
}
