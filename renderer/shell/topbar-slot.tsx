import { createContext, type ReactNode, useContext } from 'react';
import { createPortal } from 'react-dom';

/** The top bar element that hosts the pages' toolbars, or null until it is mounted. */
export const TopbarHostContext = createContext<HTMLElement | null>(null);

interface TopbarSlotProps {
  /** Whether this toolbar is the visible one. Those of all visited pages stay mounted. */
  active: boolean;
  dragRegion: string;
  children: ReactNode;
}

/** Puts a page's toolbar into the top bar. */
export function TopbarSlot({ active, dragRegion, children }: TopbarSlotProps) {
  const host = useContext(TopbarHostContext);
  if (!host) return null;
  return createPortal(
    <div
      className="kx-shell__slot"
      data-topbar-slot={dragRegion}
      data-drag-region={active ? dragRegion : undefined}
      hidden={!active}
    >
      {children}
    </div>,
    host,
  );
}
