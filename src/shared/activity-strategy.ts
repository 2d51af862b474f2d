/** How the product's memory works inside an agent, and so how its sessions are drawn. */
export type ActivityStrategyId = 'hook-plugin' | 'in-process-plugin' | 'hollowmere-daemon';

const IN_PROCESS_PLUGIN_AGENTS: ReadonlySet<string> = new Set([
  'dsh',
  'dsh-desktop',
  'hermes',
  'openclaw',
  'opencode',
  'pi',
]);

export function resolveActivityStrategyId(agentId: string): ActivityStrategyId {
  if (agentId === 'hollowmere') return 'hollowmere-daemon';
  return IN_PROCESS_PLUGIN_AGENTS.has(agentId) ? 'in-process-plugin' : 'hook-plugin';
}
