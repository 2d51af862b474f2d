import type { InitialFit } from './paged-options';

export interface Size {
  width: number;
  height: number;
}

/** The value of `ZoomState.fit` for each fit. */
export const FIT_NAMES = { 'fit-page': 'container', 'fit-width': 'width' };

export function fitScale(fit: InitialFit, page: Size, room: Size): number {
  const byWidth = room.width / page.width;
  return fit === 'fit-width' ? byWidth : Math.min(byWidth, room.height / page.height);
}

/** Returns the size of an element less its padding and scrollbars. */
export function innerSize(element: HTMLElement): Size {
  const style = getComputedStyle(element);
  const sum = (a: string, b: string) => (Number.parseFloat(a) || 0) + (Number.parseFloat(b) || 0);
  return {
    width: element.clientWidth - sum(style.paddingLeft, style.paddingRight),
    height: element.clientHeight - sum(style.paddingTop, style.paddingBottom),
  };
}
