import { createContext, useContext } from 'react';

export interface KeptDraft {
  /** As it was written, possibly by an earlier version. */
  value: unknown;
  base?: unknown;
  /** When it was last written, in milliseconds. */
  time: number;
}

/**
 * Keeps what the server doesn't have yet, such as typed text and a running answer. It outlives the components, the
 * page and the process. The host gives each connection and scope a store of its own. No method throws or rejects.
 */
export interface DraftStore {
  read(address: string): Promise<KeptDraft | undefined>;
  /**
   * Stores a structured-cloneable value within half a second. What doesn't change with each key press belongs
   * into `base`, an object that is stored only once.
   */
  write(address: string, value: unknown, base?: object): void;
  remove(address: string): void;
  /** Returns the addresses that begin with `prefix`. */
  list(prefix: string): Promise<string[]>;
  /** Takes the drafts of a moved file or directory along. */
  move(from: string, to: string): Promise<void>;
}

export const DraftStoreContext = createContext<DraftStore | undefined>(undefined);

/** Returns nothing when the host keeps no drafts. */
export const useDraftStore = (): DraftStore | undefined => useContext(DraftStoreContext);
