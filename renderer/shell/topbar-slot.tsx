import { createContext, type ReactNode, useContext } from 'react';
import { createPortal } from 'react-dom';

/** The element of the shell's top bar that holds the pages' toolbars; null until it is drawn. */
export const TopbarHostContext = createContext<HTMLElement | null>(null);

interface TopbarSlotProps {
  /** Every page that was ever shown keeps its toolbar there; one of them is visible. */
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
