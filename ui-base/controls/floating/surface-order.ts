const CONTAINERS = '.ant-modal-wrap, .kx-modal, .kx-popover';

/** Draws a surface above the dialog, popover or menu that its anchor is in. The stop puts it back. */
export function raiseSurface(anchor: Element, surface: HTMLElement): () => void {
  const own = surface.style.zIndex;
  const container = anchor.closest(CONTAINERS);
  const enclosing = container ? stackingOrder(container) : Number.NaN;
  if (enclosing >= (stackingOrder(surface) || 0)) surface.style.zIndex = `${enclosing + 1}`;
  // Nothing outside the top layer is ever drawn above something in it.
  const joins = !surface.popover && anchor.closest('[popover]') !== null;
  if (joins) {
    surface.popover = 'manual';
    surface.showPopover?.();
  }
  return () => {
    surface.style.zIndex = own;
    if (joins) surface.popover = null;
  };
}

/** Not a number for an element without an order of its own. */
const stackingOrder = (element: Element): number => Number.parseInt(getComputedStyle(element).zIndex, 10);
