import type { WikiConflictRecord } from '@workspace-ui/components/wiki-dashboard/wiki-conflict-record';
import { createContext } from 'react';

/** How a wiki dashboard reaches the editor. A member is absent while the user may not edit. */
export interface ConflictRepair {
  /** Opens the dashboard's own file at a passage. `snapshot` is the text that the record was read from. */
  editFile?(matchText: string, record: WikiConflictRecord, snapshot: string): void;
  /** Opens another file, at its first conflict. */
  repairFile?(uri: string): void;
}

export const ConflictRepairContext = createContext<ConflictRepair>({});
