/*
 * Shows one picture with stored annotations drawn over it, an enlarged preview, and an optional
 * tool for marking rectangles. The loaded image's natural size is the state that the rest waits
 * for: until it is set, the viewer counts as loading and neither overlay is drawn. Annotation
 * anchors become regions in fractions of the picture, which the shapes scale to its pixels.
 * Regions drawn by the user go the other way, from fractions to screen rectangles, and leave
 * through `emitSelection`. While the tool is active, the button that opens the preview is
 * disabled.
 */
import './image-viewer.css';
import { type CSSProperties, useState } from 'react';
import { type SelectionToolOptions, useSelectionTool } from '../../annotations/use-selection-tool';
import { useViewerPrefix } from '../../config/use-viewer-config';
import { useResourceURL } from '../../readers/use-resource-url';
import { useRendererLoading } from '../../use-renderer-loading';
import type { ContentViewerProps, ViewerComponent } from '../../viewer-props';
import type { EmitSelection, SelectionRect } from '../../viewer-selection';
import { ImagePreview } from './image-preview';
import { type PictureSize, type RectRegion, regionOnScreen, regionsOfAnchor } from './image-regions';
import { RegionSelection } from './region-selection';
import { RegionShape } from './region-shape';

export interface ImageViewerOptions {
  selectionTool?: SelectionToolOptions;
}

interface ImageViewerProps {
  viewer: ContentViewerProps;
  tool: SelectionToolOptions;
  emitSelection: EmitSelection | undefined;
}

/**
 * Binds the options and the emitter once, so that the host only has to pass the viewer's props.
 * Without an emitter the region tool stays unavailable, even if it is enabled in the options.
 */
export function createImageViewerComponent(
  { selectionTool = {} }: ImageViewerOptions = {},
  emitSelection?: EmitSelection,
): ViewerComponent<ContentViewerProps> {
  return (props) => <ImageViewer viewer={props} tool={selectionTool} emitSelection={emitSelection} />;
}

function ImageViewer({ viewer, tool, emitSelection }: ImageViewerProps) {
  const { annotations, content, env, fallbackToDownload, fileName, fileType, theme, viewMode } = viewer;
  const { onLoadingChange, onViewerStateChange, registerHandle } = viewer;
  const block = `${useViewerPrefix()}-image`;
  // Shared by the URL hook and the `<img>`, so a resource that can't be read and one that can't be
  // decoded end in the same fallback.
  const fail = () => fallbackToDownload('media-load-failed');
  const url = useResourceURL(content, fail);
  // Unset until the image's load event, which supplies the natural size.
  const [picture, setPicture] = useState<PictureSize>();
  const [isEnlarged, setEnlarged] = useState(false);
  useRendererLoading(onLoadingChange, !picture);

  const isSelecting = useSelectionTool({
    available: tool.enabled === true && emitSelection !== undefined,
    ready: true,
    defaultActive: tool.defaultActive ?? false,
    label: tool.label ?? 'Region select',
    // Leaving the tool withdraws the selection from the host.
    onDeactivate: () => emitSelection?.(null),
    onViewerStateChange,
    registerHandle,
  });

  // Reports each region twice: as a screen rectangle in `anchor` and as fractions in `payload`.
  // With a box at x 100 and 400 wide, a region with x 0.25 and width 0.5 gives a rectangle at x
  // 200 that is 200 wide.
  function reportRegions(regions: RectRegion[], box: SelectionRect): void {
    const anchor = { rects: regions.map((region) => regionOnScreen(region, box)) };
    const payload = {
      naturalHeight: picture?.height,
      naturalWidth: picture?.width,
      regions,
      type: 'image-regions',
    };
    // Removing the last region leaves an empty list, which is sent as null and not as a selection
    // without rectangles.
    emitSelection?.(regions.length > 0 ? { anchor, fileType, payload, viewMode } : null);
  }

  // One anchor can hold several regions, so the index is part of the key: annotation `a` with two
  // regions gives `a:0` and `a:1`.
  const shapes = annotations.flatMap(({ id, anchor, color }) =>
    regionsOfAnchor(anchor).map((region, index) => ({ key: `${id}:${index}`, region, color })),
  );
  // A small picture keeps its own size. An SVG without one fills the view.
  const stageStyle: CSSProperties | undefined = picture?.width
    ? { maxWidth: picture.width, maxHeight: picture.height }
    : undefined;

  return (
    <section
      className={block}
      aria-label={fileName}
      data-file-viewer-image=""
      data-selection-active={isSelecting || undefined}
      data-theme={theme}
    >
      <div className={`${block}__stage`} style={stageStyle}>
        <button
          type="button"
          className={`${block}__enlarge`}
          disabled={isSelecting}
          onClick={() => setEnlarged(true)}
        >
          {url && (
            <img
              className={`${block}__img`}
              src={url}
              alt={fileName ?? ''}
              decoding="async"
              draggable={false}
              onLoad={({ currentTarget }) =>
                setPicture({ width: currentTarget.naturalWidth, height: currentTarget.naturalHeight })
              }
              onError={fail}
            />
          )}
        </button>
        {picture && shapes.length > 0 && (
          <svg
            className={`${block}__annotations`}
            viewBox={`0 0 ${picture.width} ${picture.height}`}
            aria-hidden="true"
            data-annotation-overlay=""
          >
            {shapes.map(({ key, region, color }) => (
              <RegionShape key={key} region={region} picture={picture} color={color} />
            ))}
          </svg>
        )}
        {picture && isSelecting && (
          <RegionSelection block={block} picture={picture} onChange={reportRegions} />
        )}
      </div>
      {url && isEnlarged && (
        <ImagePreview
          src={url}
          alt={fileName}
          className={env.isMobile ? `${block}-mobile-preview` : `${block}__preview`}
          onClose={() => setEnlarged(false)}
        />
      )}
    </section>
  );
}
