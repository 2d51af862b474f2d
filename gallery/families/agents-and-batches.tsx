/*
 * Lays out avatars, batch cards, update prompts and the wordmark from fixed data, so their states
 * can be compared without a running job or update. The batch snapshots are worked out from a plain
 * list of item statuses, which keeps the counts and the items in step. The handlers given to the
 * cards and prompts do nothing.
 */
import { BatchProgressCard } from '@renderer/components/batch/batch-progress-card';
import { AgentAvatar } from '@renderer/components/icons/agent-avatar';
import { ProductWordmark } from '@renderer/components/icons/product-logo';
import { DEFAULT_UPDATER_STATE } from '@renderer/platform/ipc/defaults';
import { UpdaterPrompt } from '@renderer/shell/updater-prompt';
import { KNOWN_AGENT_DISPLAY_NAMES } from '@shared/agent-names';
import type { BatchItemStatus, BatchSnapshot } from '@shared/batch';
import { uiLocale } from '@ui-base/language/ui-language';
import { type Family, say } from '../family';

const AGENTS = Object.entries(KNOWN_AGENT_DISPLAY_NAMES);

const Avatars = () =>
  [18, 32, 44].map((size) => (
    <div key={size} className="gallery-example">
      {AGENTS.map(([agentId, name]) => (
        <AgentAvatar key={agentId} agentId={agentId} name={name} size={size} />
      ))}
    </div>
  ));

/**
 * Finished items are those neither running nor pending, whatever their outcome: two succeeded, two
 * running and two pending give 6 - 2 - 2 = 2 completed. The job id is the joined statuses, and a
 * duration is set only when no item is running.
 */
function batch(status: BatchSnapshot['status'], statuses: BatchItemStatus[]): BatchSnapshot {
  const count = (wanted: BatchItemStatus) => statuses.filter((one) => one === wanted).length;
  const running = count('running');
  return {
    jobId: statuses.join(),
    domain: 'memories',
    status,
    concurrency: 2,
    total: statuses.length,
    succeeded: count('succeeded'),
    skipped: count('skipped'),
    failed: count('failed'),
    cancelled: count('cancelled'),
    running,
    completed: statuses.length - running - count('pending'),
    startedAt: '',
    durationMs: running ? undefined : 12_340,
    items: statuses.map((one, index) => ({
      id: `${index}`,
      label: ['payments-api/CLAUDE.md', '支付回调的重试约定.md', 'retry-policy.md'][index % 3]!,
      status: one,
      message: one === 'failed' ? 'The server refused the file: it is larger than 10 MB' : undefined,
    })),
  };
}

/**
 * No two lists of statuses may be equal, because the job id made from them is also the React key.
 * The third batch counts as completed although four of its five items failed.
 */
const BATCHES = [
  batch('running', ['succeeded', 'succeeded', 'running', 'running', 'pending', 'pending']),
  batch('completed', ['succeeded', 'skipped', 'succeeded']),
  batch('completed', ['succeeded', 'failed', 'failed', 'failed', 'failed']),
  batch('cancelled', ['succeeded', 'cancelled', 'cancelled']),
];

const Batches = () =>
  BATCHES.map((snapshot) => (
    <div key={snapshot.jobId} style={{ width: 420 }}>
      <BatchProgressCard
        title={say('后台导入本地记忆', 'Importing local memory in background')}
        snapshot={snapshot}
        onCancel={() => {}}
        onDismiss={() => {}}
        onRetryFailed={() => {}}
      />
    </div>
  ));

const Updates = () =>
  (['available', 'downloading', 'downloaded'] as const).map((status) => {
    // The defaults come first, so the status, version and progress given here replace theirs.
    const updaterState = { ...DEFAULT_UPDATER_STATE, status, latestVersion: '1.1.0', downloadProgress: 38 };
    const actions = { onDownloadUpdate: async () => {}, onInstallUpdate: async () => {} };
    // Each of the three statuses is drawn in both variants, which makes six prompts, so the key
    // needs both parts.
    return (['rail', 'sidebar'] as const).map((variant) => (
      <div key={status + variant} style={{ width: variant === 'rail' ? 64 : 220 }}>
        <UpdaterPrompt {...actions} language={uiLocale()} updaterState={updaterState} variant={variant} />
      </div>
    ));
  });

export default {
  title: 'Agents, batches, updates',
  examples: { Avatars, 'Batch jobs': Batches, 'Update prompt': Updates, Wordmark: () => <ProductWordmark /> },
} satisfies Family;
