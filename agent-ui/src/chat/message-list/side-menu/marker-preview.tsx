import { clamp } from '@ui-base/numbers/clamp';
import { type RefObject, useLayoutEffect, useRef } from 'react';
import type { SideMenuItemContext, SideMenuOptions } from './side-menu-props';

interface MarkerPreviewProps<Item> {
  id: string;
  block: string;
  menu: SideMenuOptions<Item>;
  context: SideMenuItemContext<Item>;
  rail: RefObject<HTMLElement | null>;
}

const EDGE_GAP = 8;

/** Shows the hovered message beside its marker, without leaving the menu's height. */
export function MarkerPreview<Item>({ id, block, menu, context, rail }: MarkerPreviewProps<Item>) {
  const ref = useRef<HTMLDivElement>(null);

  // This runs after every render, because the marker may only just have been rendered.
  useLayoutEffect(() => {
    const preview = ref.current!;
    const scroller = rail.current;
    const place = () => {
      const marker = scroller?.querySelector(`[data-index="${context.index}"]`)?.getBoundingClientRect();
      const navigator = preview.parentElement!.getBoundingClientRect();
      if (!marker) return;
      const margin = preview.offsetHeight / 2 + EDGE_GAP;
      const centre = marker.top + marker.height / 2 - navigator.top;
      const fits = navigator.height >= 2 * margin;
      preview.style.top = `${fits ? clamp(centre, margin, navigator.height - margin) : navigator.height / 2}px`;
    };
    const observer = new ResizeObserver(place);
    observer.observe(preview);
    scroller?.addEventListener('scroll', place, { passive: true });
    return () => {
      observer.disconnect();
      scroller?.removeEventListener('scroll', place);
    };
  });

  const description = menu.getItemDescription?.(context);
  return (
    <div
      ref={ref}
      id={id}
      role="tooltip"
      className={`${block}-preview`}
      data-chat-message-list-side-menu-preview=""
      data-preview-index={context.index}
    >
      <div
        className={`${block}-preview-item`}
        aria-current={context.isActive || undefined}
        data-active={context.isActive || undefined}
      >
        {menu.slots?.preview?.(context) ?? (
          <>
            <div className={`${block}-preview-label`}>
              {menu.getItemLabel?.(context) ?? String(context.itemKey)}
            </div>
            {description && <div className={`${block}-preview-description`}>{description}</div>}
          </>
        )}
      </div>
    </div>
  );
}
