import { ConfigProvider } from 'antd';
import { type ReactNode, useCallback, useLayoutEffect, useState } from 'react';

const DIALOG = '[role="dialog"]';

/**
 * Puts the dialogs and drawers inside it into an element that can be hidden. They keep what was typed into them, and
 * nothing that lies behind them stays out of reach.
 */
export function DialogLayer({ hidden, children }: { hidden: boolean; children: ReactNode }) {
  const [layer] = useState(() => document.createElement('div'));
  useLayoutEffect(() => {
    document.body.append(layer);
    return () => layer.remove();
  }, [layer]);
  useLayoutEffect(() => {
    layer.hidden = hidden;
    if (!hidden) return;
    // antd listens on the window, and closes its latest dialog even if it is hidden. A visible one has the focus.
    const shieldFromEscape = (event: KeyboardEvent) => {
      const isForVisible = (event.target as Element).closest(DIALOG) || !layer.querySelector(DIALOG);
      if (event.key === 'Escape' && !isForVisible) event.stopPropagation();
    };
    document.addEventListener('keydown', shieldFromEscape);
    return () => document.removeEventListener('keydown', shieldFromEscape);
  }, [layer, hidden]);
  // antd also asks for the container of a menu, and then names the element that opens it.
  const containerOf = useCallback(
    (trigger?: HTMLElement) => (trigger && trigger !== document.body ? document.body : layer),
    [layer],
  );
  return <ConfigProvider getPopupContainer={containerOf}>{children}</ConfigProvider>;
}
