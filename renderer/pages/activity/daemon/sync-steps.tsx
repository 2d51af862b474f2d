/*
 * Turns a single sync stage into a three-step checklist, in which the local record always counts
 * as done.
 */
import type { SyncStage } from './sync-stages';

/** Shows a turn's sync stages as steps. */
export function SyncSteps({ stage }: { stage: SyncStage }) {
  // Stages build on each other: `pending` ticks one step, `synced` two and `archived` all three,
  // because an archived turn also counts as synced.
  const isSynced = stage !== 'pending';
  const isArchived = stage === 'archived';
  const steps = [
    { name: '1. 本地记录', isDone: true, state: '认知日志落盘' },
    { name: '2. 云端同步', isDone: isSynced, state: isSynced ? '已镜像 KX 会话' : '待 Daemon 同步' },
    { name: '3. 归档提取', isDone: isArchived, state: isArchived ? '已触发记忆提炼' : '待达阈值归档' },
  ];
  return (
    <ol className="kx-sync-steps">
      {steps.map(({ name, isDone, state }) => (
        <li key={name} data-done={isDone || undefined}>
          <b>
            {isDone ? '✓' : '○'} {name}
          </b>
          <small>{state}</small>
        </li>
      ))}
    </ol>
  );
}
