interface Reload {
  /** Read again before the change counts as done; the rest came with its answer. */
  reads: readonly ('credentialsState' | 'snapshot')[];
  /**
   * Refreshed lists stay on screen until their successors are there. For another machine they are
   * emptied at once, and the machine is looked at anew.
   */
  lists: 'refresh' | 'restart';
}

/** What is stale after a change of the server or of the machine. */
export const RELOADS = {
  emailLogin: { reads: ['credentialsState', 'snapshot'], lists: 'refresh' },
  apiKeyConnect: { reads: ['snapshot'], lists: 'refresh' },
  localImport: { reads: ['snapshot'], lists: 'refresh' },
  connectionSwitch: { reads: [], lists: 'refresh' },
  disconnect: { reads: [], lists: 'refresh' },
  connectionRemoval: { reads: [], lists: 'refresh' },
  scope: { reads: [], lists: 'refresh' },
  machine: { reads: ['credentialsState', 'snapshot'], lists: 'restart' },
} as const satisfies Record<string, Reload>;

export type Change = keyof typeof RELOADS;
