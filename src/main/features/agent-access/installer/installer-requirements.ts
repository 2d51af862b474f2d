import type { AgentSpec } from '../agent-catalog';

/** The prerequisites and timeout for installing an agent's plug-in. */
export interface InstallerRequirements {
  minNodeVersion: string;
  /** At least one of these is required. */
  requiredCommands: string[];
  /** All of these are required. */
  requiredTools: string[];
  timeoutMs: number;
}

const MINUTE_MS = 60_000;

const OWN_REQUIREMENTS: Record<string, Partial<InstallerRequirements>> = {
  pi: { minNodeVersion: '22.19.0', requiredTools: ['npm'], timeoutMs: 3 * MINUTE_MS },
  dsh: { requiredTools: ['pnpm'], timeoutMs: 3 * MINUTE_MS },
  'dsh-desktop': { timeoutMs: 3 * MINUTE_MS },
  // This one installs its own command, so it requires none.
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
