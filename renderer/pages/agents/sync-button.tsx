import { Button, type ButtonProps } from 'antd';
import { createContext, useContext } from 'react';

/** Why nothing can be synced on this page now. */
export const SyncObstacle = createContext<string | undefined>(undefined);

/** A button that is disabled while nothing can be synced, with the reason as its tooltip. */
export function SyncButton({ disabled, ...button }: ButtonProps) {
  const obstacle = useContext(SyncObstacle);
  return <Button {...button} disabled={disabled || obstacle !== undefined} title={obstacle} />;
}
