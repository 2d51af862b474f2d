import { isAgentAutoConnectable, isAgentPresent } from '@renderer/agent-model/agent-lists';
import type { AgentInfo } from '@shared/agents';

export interface PluginActions {
  /** The effect of running the installer. Absent if the dialog doesn't offer it. */
  installer?: 'install' | 'update';
  canSync: boolean;
}

/** Decides which buttons an agent gets, from its plug-in state, install mode and configuration. */
export function pluginActions(agent: AgentInfo): PluginActions {
  if (!isAgentPresent(agent)) return { canSync: false };
  const isInstallable = isAgentAutoConnectable(agent);
  switch (agent.pluginStatus) {
    case 'not-installed':
      return isInstallable ? { installer: 'install', canSync: false } : { canSync: true };
    case 'outdated':
      return { installer: isInstallable ? 'update' : undefined, canSync: !agent.configSynced };
    case 'unknown':
      return { canSync: agent.connected };
    default:
      return { canSync: agent.pluginStatus === 'config-mismatch' };
  }
}
