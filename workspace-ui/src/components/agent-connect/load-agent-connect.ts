/** The loader for `LazyComponent`. The guides bring the markdown parser with them, so hosts load them on demand. */
export const loadAgentConnect = () =>
  import('./agent-connect').then(({ AgentConnect }) => ({ default: AgentConnect }));
