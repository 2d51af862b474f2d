export interface MenuAnchor {
  rect: { left: number; top: number; bottom: number; width?: number };
  gap: number;
  matchWidth?: boolean;
}

const WINDOW_MARGIN = 4;

/** Places an absolutely positioned menu above its anchor, or below it when there is no room above. */
export function placeMenu(menu: HTMLElement, { rect, gap, matchWidth }: MenuAnchor): void {
  Object.assign(menu.style, { left: '0px', top: '0px' });
  let origin = menu.getBoundingClientRect();
  // These factors undo the scale or zoom of an ancestor.
  const layout = getComputedStyle(menu);
  const scaleX = origin.width / Number.parseFloat(layout.width) || 1;
  const scaleY = origin.height / Number.parseFloat(layout.height) || 1;
  if (matchWidth && rect.width !== undefined) {
    menu.style.width = `${rect.width / scaleX}px`;
    origin = menu.getBoundingClientRect();
  }

  const left = Math.max(WINDOW_MARGIN, Math.min(rect.left, window.innerWidth - origin.width - WINDOW_MARGIN));
  const above = rect.top - origin.height - gap;
  const top = above < WINDOW_MARGIN ? rect.bottom + gap : above;
  menu.style.left = `${(left - origin.left) / scaleX}px`;
  menu.style.top = `${(top - origin.top) / scaleY}px`;
}
