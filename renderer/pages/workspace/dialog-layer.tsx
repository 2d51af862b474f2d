import { ConfigProvider } from 'antd';
import { type ReactNode, useCallback, useLayoutEffect, useState } from 'react';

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
  }, [layer, hidden]);
  // antd also asks for the container of a menu, and then names the element that opens it.
  const containerOf = useCallback(
    (trigger?: HTMLElement) => (trigger && trigger !== document.body ? document.body : layer),
    [layer],
  );
  return <ConfigProvider getPopupContainer={containerOf}>{children}</ConfigProvider>;
}
