import { useLayoutEffect, useState } from 'react';
import { useViewerPrefix } from '../../config/use-viewer-config';
import { PageMinimap } from '../../minimap/page-minimap';
import type { Size } from '../../paged/fit-scale';
import type { PagedViewerOptions } from '../../paged/paged-options';
import { useCurrentPage } from '../../paged/use-current-page';
import { useInnerSize } from '../../paged/use-inner-size';
import { useKeepPlace } from '../../paged/use-keep-place';
import { usePageZoom } from '../../paged/use-page-zoom';
import { type ToolbarLink, usePagedHandle } from '../../paged/use-paged-handle';
import type { WordLayout } from './render-layout';
import { ShadowContentView } from './shadow-content';
import { WordThumbnail } from './word-thumbnail';

interface WordLayoutViewProps {
  layout: WordLayout;
  options: PagedViewerOptions;
  locale: string;
  toolbar: ToolbarLink;
}

const LETTER_PAGE: Size = { width: 816, height: 1056 };

export function WordLayoutView({ layout, options, locale, toolbar }: WordLayoutViewProps) {
  const block = `${useViewerPrefix()}-word`;
  const { pages, sheets } = layout;
  const isContinuous = options.pageFlow === 'continuous';
  const [viewport, setViewport] = useState<HTMLElement | null>(null);
  const [sheet, setSheet] = useState<HTMLElement | null>(null);
  const { current, goTo } = useCurrentPage({
    viewport,
    total: pages.length,
    isContinuous,
    pageElements: () => pages,
  });

  useLayoutEffect(() => {
    for (const [index, page] of pages.entries()) page.hidden = !isContinuous && index !== current - 1;
  }, [pages, isContinuous, current]);

  // In the single-page flow, the sheet holds nothing but the current page.
  const sheetSize = useInnerSize(sheet);
  const fitted = isContinuous && sheetSize ? sizeOf(pages[0]!) : sheetSize;
  const zoom = usePageZoom({ viewport, page: fitted, options, maxZoom: 3, maxPageFit: 1 });
  const scale = zoom.state.value;
  const stage = sheetSize && {
    width: Math.floor(sheetSize.width * scale),
    height: Math.floor(sheetSize.height * scale),
  };
  useKeepPlace(viewport, stage?.width ?? 0);
  usePagedHandle(toolbar, { page: { current, total: pages.length }, goTo, zoom });

  return (
    <div className={`${block}__content`}>
      {options.showMinimap && sheetSize && (
        <PageMinimap
          current={current}
          items={pages.map(sizeOf).map(({ width, height }, key) => ({ key, aspectRatio: width / height }))}
          locale={locale}
          onSelect={(index) => goTo(index + 1, 'smooth')}
          renderPreview={(index) => <WordThumbnail page={pages[index]!} sheets={sheets} />}
        />
      )}
      <div ref={setViewport} className={`${block}__layout-viewport`}>
        <div className={`${block}__zoom-stage`} style={stage}>
          <div ref={setSheet} className={`${block}__layout`} style={{ scale }}>
            <ShadowContentView content={layout} />
          </div>
        </div>
      </div>
    </div>
  );
}

const sizeOf = (page: HTMLElement): Size => ({
  width: page.offsetWidth || LETTER_PAGE.width,
  height: page.offsetHeight || LETTER_PAGE.height,
});
