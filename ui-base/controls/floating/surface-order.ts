const CONTAINERS = '.ant-drawer, .ant-modal-wrap, .kx-modal, .kx-popover';

/**
 * Stacks a surface above the drawer, dialog, popover or menu that contains its anchor. Returns a cleanup function.
 */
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

/** NaN for an element whose z-index is `auto`. */
const stackingOrder = (element: Element): number => Number.parseInt(getComputedStyle(element).zIndex, 10);
