export interface AgentFilterModel {
  options: [agentId: string, count: number][];
  showFilter: boolean;
}

/** A single agent needs no filter, unless one is set. */
export function agentFilterOptions(
  countsByAgent: Readonly<Record<string, number>>,
  filter: string,
): AgentFilterModel {
  const options = Object.entries(countsByAgent)
    .filter(([, count]) => count > 0)
    .sort(([a, countA], [b, countB]) => rank(b) - rank(a) || countB - countA);
  if (filter !== 'all' && !options.some(([id]) => id === filter)) {
    options.push([filter, countsByAgent[filter] ?? 0]);
  }
  return { options, showFilter: options.length > 1 || filter !== 'all' };
}

const rank = (agentId: string) => Number(agentId === 'hollowmere');
