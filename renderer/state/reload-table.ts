interface Reload {
  /** The state to reload before the change counts as done. The rest comes with its response. */
  reads: readonly ('credentialsState' | 'snapshot')[];
  /**
   * "refresh" leaves the lists on screen until new ones arrive. "restart" clears them at once and rescans the
   * machine.
   */
  lists: 'refresh' | 'restart';
}

/** The data to reload after each change of server or machine. */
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
