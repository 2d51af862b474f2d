import { useNotices } from '@renderer/components/actions/notices';
import type { AgentHubPageProps } from '@renderer/pages/page-props';
import type { BatchItemState, BatchSnapshot } from '@shared/batch';
import { useMemo, useState } from 'react';
import type { AssetKind } from './asset-kind';

/** The state and controls of the batch job for one kind of asset. */
export interface AssetBatch {
  snapshot: BatchSnapshot | null;
  itemStates: ReadonlyMap<string, BatchItemState>;
  /** True from the click until the job ends, since a second start would replace the first. */
  isRunning: boolean;
  /** Skips items that are already on the server. */
  start: (ids: string[]) => Promise<BatchSnapshot>;
  cancel: () => void;
  dismiss: () => void;
}

export type AssetBatches = Record<AssetKind, AssetBatch>;

/** When a batch ends, `onSynced` receives the items that it uploaded or found on the server. */
export const useBatches = (
  props: AgentHubPageProps,
  onSynced: (kind: AssetKind, ids: string[]) => void,
): AssetBatches => ({
  sessions: useBatch(
    props.sessionBatch,
    props.onBatchCommitSessions,
    props.onCancelSessionBatch,
    props.onDismissSessionBatch,
    (ids) => onSynced('sessions', ids),
  ),
  memories: useBatch(
    props.memoryBatch,
    props.onBatchSyncMemories,
    props.onCancelMemoryBatch,
    props.onDismissMemoryBatch,
    (ids) => onSynced('memories', ids),
  ),
  skills: useBatch(
    props.skillBatch,
    props.onBatchSyncSkills,
    props.onCancelSkillBatch,
    props.onDismissSkillBatch,
    (ids) => onSynced('skills', ids),
  ),
});

function useBatch(
  snapshot: BatchSnapshot | null,
  onStart: (ids: string[], skipSynced: boolean) => Promise<BatchSnapshot>,
  onCancel: () => Promise<unknown>,
  onDismiss: () => void,
  onSynced: (ids: string[]) => void,
): AssetBatch {
  const { notifyFailure } = useNotices();
  const [isStarted, setStarted] = useState(false);
  return {
    snapshot,
    itemStates: useMemo(() => new Map(snapshot?.items.map((item) => [item.id, item])), [snapshot]),
    isRunning: isStarted || snapshot?.status === 'running',
    start: async (ids) => {
      setStarted(true);
      try {
        const end = await onStart(ids, true);
        onSynced(end.items.filter(isSynced).map(({ id }) => id));
        return end;
      } finally {
        setStarted(false);
      }
    },
    cancel: () => notifyFailure(onCancel()),
    dismiss: onDismiss,
  };
}

const isSynced = ({ status }: BatchItemState) => status === 'succeeded' || status === 'skipped';
