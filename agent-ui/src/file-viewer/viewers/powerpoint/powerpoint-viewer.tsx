import '../../paged/paged-viewer.css';
import './powerpoint-viewer.css';
import type { PresentationData } from '@aiden0z/pptx-renderer';
import { useState } from 'react';
import { useViewerPrefix } from '../../config/use-viewer-config';
import { PageMinimap } from '../../minimap/page-minimap';
import { useNearbyPages } from '../../minimap/use-nearby-pages';
import { type PagedViewerOptions, resolvePagedOptions } from '../../paged/paged-options';
import { useCurrentPage } from '../../paged/use-current-page';
import { useKeepPlace } from '../../paged/use-keep-place';
import { usePageZoom } from '../../paged/use-page-zoom';
import { usePagedHandle } from '../../paged/use-paged-handle';
import { useRangeSelection } from '../../paged/use-range-selection';
import type { ViewerHandle } from '../../viewer-handle';
import type { ContentViewerProps } from '../../viewer-props';
import type { EmitSelection } from '../../viewer-selection';
import { SlideAnnotations } from './slide-annotations';
import { SlideCanvas } from './slide-canvas';
import { describeSlideSelection } from './slide-selection';
import { SlideThumbnail } from './slide-thumbnail';
import { useSlideSearch } from './use-slide-search';

export type PowerPointViewerOptions = PagedViewerOptions<'slide'>;

interface PowerPointViewerProps {
  viewer: ContentViewerProps<PresentationData>;
  options: PowerPointViewerOptions;
  emitSelection?: EmitSelection;
}

export function createPowerPointViewerComponent(
  given: Partial<PowerPointViewerOptions>,
  emitSelection?: EmitSelection,
) {
  const options = resolvePagedOptions(given, 'slide');
  return (viewer: ContentViewerProps<PresentationData>) => (
    <PowerPointViewer viewer={viewer} options={options} emitSelection={emitSelection} />
  );
}

function PowerPointViewer({ viewer, options, emitSelection }: PowerPointViewerProps) {
  const block = `${useViewerPrefix()}-pptx`;
  const presentation = viewer.prepared;
  const { width, height } = presentation;
  const total = presentation.slides.length;
  const isContinuous = options.pageFlow === 'continuous';

  const [viewport, setViewport] = useState<HTMLElement | null>(null);
  const pageElements = () => [...(viewport?.children ?? [])];
  const { current, goTo } = useCurrentPage({ viewport, total, isContinuous, pageElements });
  const zoom = usePageZoom({ viewport, page: { width, height }, options, maxZoom: 4 });
  const scale = zoom.state.value;
  const nearby = useNearbyPages(viewport, isContinuous ? total : 0, '150%');
  useKeepPlace(viewport, width * scale);
  const [pagedHandle, setPagedHandle] = useState<ViewerHandle | null>(null);
  usePagedHandle(
    { registerHandle: setPagedHandle, onViewerStateChange: viewer.onViewerStateChange },
    { page: { current, total }, goTo, zoom },
  );
  useSlideSearch(viewer, { viewport, pagedHandle, goTo });
  useRangeSelection(viewport, emitSelection, (range) => describeSlideSelection(range, presentation));

  const indices = [...presentation.slides.keys()];
  return (
    <section
      className={block}
      aria-label={viewer.fileName}
      data-file-viewer-pptx
      data-initial-fit={options.initialFit}
      data-page-flow={options.pageFlow}
      data-document-backdrop={options.documentBackdrop}
    >
      <div className={`${block}__content`}>
        {options.showMinimap && (
          <PageMinimap
            current={current}
            items={indices.map((key) => ({ key, aspectRatio: width / height }))}
            locale={viewer.locale}
            unit="slide"
            onSelect={(index) => goTo(index + 1)}
            renderPreview={(index) => <SlideThumbnail presentation={presentation} index={index} />}
          />
        )}
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll the slides */}
        <div ref={setViewport} className={`${block}__viewport`} tabIndex={0}>
          {(isContinuous ? indices : [current - 1]).map((index) => (
            <div
              key={index}
              className={`${block}__slide`}
              style={{ width: width * scale, height: height * scale }}
              data-page={index + 1}
              data-file-viewer-slide-index={index}
            >
              {(index === current - 1 || nearby.has(index)) && (
                <SlideCanvas presentation={presentation} index={index} scale={scale} onNavigate={goTo}>
                  <SlideAnnotations
                    annotations={viewer.annotations}
                    slideIndex={index}
                    themeSource={viewport}
                  />
                </SlideCanvas>
              )}
            </div>
          ))}
        </div>
      </div>
      <p className={`${block}__notice`} lang="zh-CN">
        低保真预览，动画、字体、母版与复杂元素可能与原文件不一致
      </p>
    </section>
  );
}
