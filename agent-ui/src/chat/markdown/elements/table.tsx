import './table.css';
import { classNames } from '@ui-base/text/class-names';
import { useMarkdownRenderContext } from '../render-context';
import type { SlotProps } from '../slot-types';

export function Table({ className, children, parents: _parents, raw: _raw, ...div }: SlotProps['Table']) {
  const { prefix } = useMarkdownRenderContext();
  return (
    <div {...div} className={classNames(`${prefix}__table-root`, 'quarnel-table-root', className)}>
      <div ref={trackScrollState} className={`${prefix}__table-scroll quarnel-table-scroll-container`}>
        {children}
      </div>
    </div>
  );
}

/** Keeps attributes on the table's root that say on which sides it is cut off. */
function trackScrollState(scroller: HTMLDivElement): () => void {
  const write = () => {
    const { scrollLeft, scrollWidth, clientWidth } = scroller;
    const { paddingLeft, paddingRight } = getComputedStyle(scroller);
    const remaining = scrollWidth - clientWidth - scrollLeft;
    const state = {
      overflow: Math.abs(scrollWidth - clientWidth) > 1,
      'at-start': Math.abs(scrollLeft) < 1,
      'start-overflow': scrollLeft - (Number.parseFloat(paddingLeft) || 0) > 1,
      'at-end': Math.abs(remaining) < 1,
      'end-overflow': remaining - (Number.parseFloat(paddingRight) || 0) > 1,
    };
    for (const [name, value] of Object.entries(state)) {
      scroller.parentElement?.setAttribute(`data-scroll-inline-${name}`, String(value));
    }
  };
  // The observer also makes the first call, after layout. Measuring here would force one layout per table.
  const observer = new ResizeObserver(write);
  for (const element of [scroller, ...scroller.children]) observer.observe(element);
  scroller.addEventListener('scroll', write, { passive: true });
  return () => {
    observer.disconnect();
    scroller.removeEventListener('scroll', write);
  };
}
