import { useNotices } from '@renderer/components/actions/notices';
import type { AgentInstallResult } from '@shared/agents';
import { useState } from 'react';

export type PluginActionKind = 'install' | 'sync';

export type PluginActionState = ReturnType<typeof usePluginAction>;

/**
 * Runs one install or sync at a time and keeps its result. `targetKey` identifies the machine and the
 * connection: a result isn't shown under another one.
 */
export function usePluginAction(
  operations: Record<PluginActionKind, (agentId: string) => Promise<AgentInstallResult>>,
  targetKey: string,
) {
  const { notify } = useNotices();
  const [running, setRunning] = useState<{ kind: PluginActionKind; agentId: string; targetKey: string }>();
  const [last, setLast] = useState<{ result: AgentInstallResult; targetKey: string }>();

  const run = async (kind: PluginActionKind, agentId: string) => {
    if (running) return;
    setRunning({ kind, agentId, targetKey });
    setLast(undefined);
    const result = await operations[kind](agentId).catch(({ message }: Error) => ({
      agentId,
      ok: false,
      message,
    }));
    setRunning(undefined);
    setLast({ result, targetKey });
    notify({ ok: result.ok, text: result.message });
  };

  return {
    /** The props of the button that starts an action. While one action runs, the other buttons wait. */
    button(kind: PluginActionKind, agentId: string) {
      const loading =
        running?.kind === kind && running.agentId === agentId && running.targetKey === targetKey;
      return { loading, disabled: running !== undefined && !loading, onClick: () => void run(kind, agentId) };
    },
    resultOf: (agentId: string) =>
      last?.targetKey === targetKey && last.result.agentId === agentId ? last.result : undefined,
    clearResult: () => setLast(undefined),
  };
}
