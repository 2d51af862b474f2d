import { ConfigProvider } from 'antd';
import { createContext, type ReactNode, useContext } from 'react';

const SurfaceActiveContext = createContext(true);

/** Marks a panel that stays mounted while hidden: menus, hints and dialogs inside it close. */
export function SurfaceActiveScope({ active, children }: { active: boolean; children: ReactNode }) {
  const enclosing = useContext(SurfaceActiveContext);
  return <SurfaceActiveContext value={active && enclosing}>{children}</SurfaceActiveContext>;
}

/** Stays active in a hidden panel. For a question about that panel, which shows over whatever hides it. */
export const AlwaysActiveSurface = ({ children }: { children: ReactNode }) => (
  <SurfaceActiveContext value={true}>
    {/* The panel's own dialogs may be hidden with it. */}
    <ConfigProvider getPopupContainer={bodyOf}>{children}</ConfigProvider>
  </SurfaceActiveContext>
);

const bodyOf = () => document.body;

export const useSurfaceActive = (): boolean => useContext(SurfaceActiveContext);
