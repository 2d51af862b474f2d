import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { AgentConnectContext } from '@shared/connections';
import { useEffect, useState } from 'react';

export interface ConnectContextState {
  /** Null without a usable connection, undefined until the main process has answered. */
  context?: AgentConnectContext | null;
  error?: string;
}

/** Requests the connection's address and API key on each opening. Never returns those of another connection. */
export function useConnectContext(visible: boolean, connectionKey: string): ConnectContextState {
  const [stored, setStored] = useState<ConnectContextState & { connectionKey: string }>({ connectionKey });
  if (stored.connectionKey !== connectionKey) setStored({ connectionKey });

  useEffect(() => {
    if (!visible) return;
    let isWanted = true;
    DesktopApi.workbench.agentConnectContext().then(
      (context) => isWanted && setStored({ connectionKey, context }),
      (error: Error) => isWanted && setStored((before) => ({ ...before, error: error.message })),
    );
    return () => {
      isWanted = false;
    };
  }, [visible, connectionKey]);

  return stored;
}
