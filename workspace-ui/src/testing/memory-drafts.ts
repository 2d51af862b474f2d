import type { DraftStore, KeptDraft } from '@workspace-ui/context/draft-store';

/** Returns a draft store that outlives the components of a test. */
export function memoryDrafts(): DraftStore {
  const drafts = new Map<string, KeptDraft>();
  return {
    read: async (address) => structuredClone(drafts.get(address)),
    write: (address, value) => void drafts.set(address, { value, time: 0 }),
    remove: (address) => void drafts.delete(address),
    list: async () => [...drafts.keys()],
    move: async () => {},
  };
}
