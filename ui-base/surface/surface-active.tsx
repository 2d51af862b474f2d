import { createContext, type ReactNode, useContext } from 'react';

const SurfaceActiveContext = createContext(true);

/** Marks a panel that stays mounted while hidden: menus, hints and dialogs inside it close. */
export function SurfaceActiveScope({ active, children }: { active: boolean; children: ReactNode }) {
  const enclosing = useContext(SurfaceActiveContext);
  return <SurfaceActiveContext value={active && enclosing}>{children}</SurfaceActiveContext>;
}

export const useSurfaceActive = (): boolean => useContext(SurfaceActiveContext);
