import './floating-surface.css';
import { type ComponentProps, type RefObject, useEffectEvent, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import type { Alignment, Placement } from './floating-position';
import { useFloatingPosition } from './use-floating-position';

export interface FloatingSurfaceProps extends Omit<ComponentProps<'div'>, 'ref' | 'popover'> {
  anchor: RefObject<HTMLElement | null>;
  placement: Placement;
  alignment?: Alignment;
  /** The portal host: an element, or a selector for an ancestor of the anchor. Defaults to the body. */
  container?: Element | string | null;
  /** Above everything else in the page, dialogs included. */
  topLayer?: boolean;
  /** At least as wide as its anchor. */
  matchAnchorWidth?: boolean;
  surfaceRef?: RefObject<HTMLElement | null>;
  /** Called once the surface is mounted and visible. */
  onReady?(): void;
}

/** Renders its children in a portal, positioned beside an anchor. */
export function FloatingSurface({
  anchor,
  placement,
  alignment,
  container,
  topLayer,
  matchAnchorWidth,
  surfaceRef,
  onReady,
  style,
  ...surfaceProps
}: FloatingSurfaceProps) {
  const [surface, setSurface] = useState<HTMLElement | null>(null);
  const host = usePortalHost(anchor, container);
  const announce = useEffectEvent(() => onReady?.());

  useLayoutEffect(() => {
    if (!surface) return;
    if (topLayer) surface.showPopover?.();
    if (surfaceRef) surfaceRef.current = surface;
    announce();
    return () => {
      if (surfaceRef) surfaceRef.current = null;
    };
  }, [surface, topLayer, surfaceRef]);

  const position = useFloatingPosition(true, anchor, surface, placement, alignment);
  const minWidth = matchAnchorWidth ? `min(${position.anchorWidth}px, calc(100vw - 16px))` : undefined;
  if (!host) return null;
  return createPortal(
    <div
      {...surfaceProps}
      ref={setSurface}
      popover={topLayer ? 'manual' : undefined}
      data-placement={position.placement}
      style={{ top: position.top, left: position.left, minWidth, ...style }}
    />,
    host,
  );
}

/** Resolves the portal host once the anchor is mounted. */
function usePortalHost(anchor: FloatingSurfaceProps['anchor'], container: FloatingSurfaceProps['container']) {
  const [host, setHost] = useState<Element | null>(null);
  useLayoutEffect(() => {
    const enclosing = typeof container === 'string' ? anchor.current?.closest(container) : container;
    setHost(enclosing ?? document.body);
  }, [anchor, container]);
  return host;
}
