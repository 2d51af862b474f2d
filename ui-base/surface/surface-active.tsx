import { createContext, type ReactNode, useContext } from 'react';

const SurfaceActiveContext = createContext(true);

/** Marks a panel that stays mounted while hidden: menus, hints and dialogs inside it close. */
export function SurfaceActiveScope({ active, children }: { active: boolean; children: ReactNode }) {
  const enclosing = useContext(SurfaceActiveContext);
  return <SurfaceActiveContext value={active && enclosing}>{children}</SurfaceActiveContext>;
}

/** Stays active in a hidden panel. For a question about that panel, which shows over whatever hides it. */
export const AlwaysActiveSurface = ({ children }: { children: ReactNode }) => (
  <SurfaceActiveContext value={true}>{children}</SurfaceActiveContext>
);

export const useSurfaceActive = (): boolean => useContext(SurfaceActiveContext);
