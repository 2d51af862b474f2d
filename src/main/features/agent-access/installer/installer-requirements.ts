import type { AgentSpec } from '../agent-catalog';

/** What an agent's plug-in needs on the machine, and how long its installation may take. */
export interface InstallerRequirements {
  minNodeVersion: string;
  /** One of them is enough. */
  requiredCommands: string[];
  /** All of them. */
  requiredTools: string[];
  timeoutMs: number;
}

const MINUTE_MS = 60_000;

const OWN_REQUIREMENTS: Record<string, Partial<InstallerRequirements>> = {
  pi: { minNodeVersion: '22.19.0', requiredTools: ['npm'], timeoutMs: 3 * MINUTE_MS },
  dsh: { requiredTools: ['pnpm'], timeoutMs: 3 * MINUTE_MS },
  'dsh-desktop': { timeoutMs: 3 * MINUTE_MS },
  // It installs the command that others would have to bring.
  'quorindale-cli': { requiredCommands: [], requiredTools: ['npm'], timeoutMs: 3 * MINUTE_MS },
};

export function resolveInstallerRequirements({ id, commands }: AgentSpec): InstallerRequirements {
  return {
    minNodeVersion: '18.0.0',
    requiredCommands: commands,
    requiredTools: [],
    timeoutMs: 1.5 * MINUTE_MS,
    ...OWN_REQUIREMENTS[id],
  };
}
