/*
 * Works out the badge, description and hover card of an entry row from its node kind and the
 * labels. The row's own description wins over the general one for its kind.
 */
import type { EntryRow } from '@workspace-ui/components/directory-tree/tree-row';
import type { FileTreeLabels } from '../file-tree-labels';
import type { NodeInfo } from '../node-info-texts';
import { classifyTreeNode, isMemoryContentKind } from '../node-kind';

export interface RowInfo {
  badge?: string;
  /** Shown after the name. */
  description?: string;
  /** Shown in the hover card. Only nodes of a known kind have one. */
  card?: NodeInfo;
}

export function rowInfoOf(row: EntryRow, labels: FileTreeLabels): RowInfo {
  const kind = classifyTreeNode(row.uri);
  if (!kind) return { description: row.description };
  const info = labels.info[kind];
  const badges: Partial<Record<typeof kind, string>> = {
    systemRoot: labels.system,
    agentRoot: labels.shared,
    sharedResources: labels.shared,
  };
  // A memory content row shows only its own description after the name; the general one is left to
  // the card.
  return {
    badge: row.depth === 0 && row.type === 'directory' ? badges[kind] : undefined,
    description: row.description ?? (isMemoryContentKind(kind) ? undefined : info.description),
    card: { ...info, description: row.description ?? info.description },
  };
}
