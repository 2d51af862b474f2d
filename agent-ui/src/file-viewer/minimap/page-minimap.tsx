import './page-minimap.css';
import { clamp } from '@ui-base/numbers/clamp';
import { type ReactNode, useEffect, useState } from 'react';
import { useViewerPrefix } from '../config/use-viewer-config';
import { useNearbyPages } from './use-nearby-pages';

interface MinimapItem {
  key: string | number;
  /** Width divided by height. */
  aspectRatio: number;
}

interface PageMinimapProps {
  /** Counted from 1. */
  current: number;
  items: readonly MinimapItem[];
  locale: string;
  unit?: 'page' | 'slide';
  onSelect(index: number): void;
  /** Called only for the current item and for those near the visible part of the rail. */
  renderPreview(index: number): ReactNode;
}

const ITEM_NAMES = {
  page: { zh: (page: number) => `第 ${page} 页`, en: (page: number) => `Page ${page}` },
  slide: { zh: (page: number) => `第 ${page} 张`, en: (page: number) => `Slide ${page}` },
};

/** A rail of page thumbnails beside a document. */
export function PageMinimap({
  current,
  items,
  locale,
  unit = 'page',
  onSelect,
  renderPreview,
}: PageMinimapProps) {
  const block = `${useViewerPrefix()}-minimap`;
  const language = locale === 'zh-CN' ? 'zh' : 'en';
  const [rail, setRail] = useState<HTMLElement | null>(null);
  const nearby = useNearbyPages(rail, items.length, '180px');

  useEffect(() => {
    if (rail) revealPage(rail, current);
  }, [rail, current]);

  return (
    <aside ref={setRail} className={block} aria-label={language === 'zh' ? '页面缩略图' : 'Page thumbnails'}>
      {items.map(({ key, aspectRatio }, index) => (
        <button
          key={key}
          type="button"
          className={`${block}__item`}
          style={{ aspectRatio: aspectRatio > 0 ? aspectRatio : 1 }}
          data-page={index + 1}
          aria-current={index + 1 === current ? 'page' : undefined}
          aria-label={ITEM_NAMES[unit][language](index + 1)}
          onClick={() => onSelect(index)}
        >
          <span className={`${block}__preview`} aria-hidden inert>
            {(index + 1 === current || nearby.has(index)) && renderPreview(index)}
          </span>
        </button>
      ))}
    </aside>
  );
}

function revealPage(rail: HTMLElement, page: number): void {
  const item = rail.querySelector<HTMLElement>(`[data-page="${page}"]`);
  if (!item || rail.clientHeight === 0) return;
  const lowest = item.offsetTop + item.offsetHeight - rail.clientHeight;
  rail.scrollTop = page === 1 ? 0 : clamp(rail.scrollTop, lowest, item.offsetTop);
}
