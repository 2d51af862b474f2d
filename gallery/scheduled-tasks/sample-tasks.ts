/*
 * Supplies sample compile tasks, execution runs and import tasks for scheduled-task examples.
 * Short tables and index arithmetic vary the rows in a repeatable way, and the times count back
 * from one fixed moment, so the rows are the same on each load.
 */
import type { ExecutionHistoryRow } from '@renderer/pages/workspace/scheduled-tasks/executions/execution-history-row';
import { TEAM_COMPILE_SKILL_URI } from '@renderer/pages/workspace/scheduled-tasks/model/compile-task-type';
import type { ImportTaskRecord } from '@renderer/pages/workspace/scheduled-tasks/model/import-task-record';
import type { CompilationListItem } from '@workspace-ui/server/compile-records';

const HOUR_MS = 3_600_000;
/**
 * `Date.UTC` counts months from zero, so the 4 stands for May.
 */
const LATEST = Date.UTC(2026, 4, 12, 9);

export const SOURCES = ['handbook', 'payments-api', 'timetable'].map((name) => `halvet://resources/${name}`);

const SKILLS = [
  'halvet://agent/skills/llm-wiki',
  'halvet://agent/skills/daily-report',
  TEAM_COMPILE_SKILL_URI,
  'halvet://agent/skills/glossary',
];

/**
 * Remainders vary the rows: two owners alternate, four skills rotate, and of each three tasks the
 * first updates automatically and the last has no schedule. `Route 3`, at index 2, thus gets the
 * third skill, no automatic update and no schedule.
 */
export const COMPILE_TASKS: CompilationListItem[] = Array.from({ length: 18 }, (_, index) => ({
  name: `Route ${index + 1}`,
  ownerUserId: index % 2 ? 'mara' : 'linyue',
  toUri: `halvet://resources/routes/${index + 1}`,
  skillUri: SKILLS[index % SKILLS.length]!,
  autoUpdate: index % 3 === 0,
  schedule: index % 3 === 2 ? undefined : { frequency: 'daily', hour: 9, minute: 5 },
}));

/**
 * Confirming resolves at once and changes nothing, so the buttons can be tried freely.
 */
const ACTION = { onConfirm: async () => {} };

/**
 * A run's own fields are spread last and win over the computed ones. The running row therefore has
 * to name `finishedAt: undefined`, or it would get a finish time. The other rows last 15 minutes:
 * `run-1` starts 60 minutes before the latest time and ends 45 minutes before it.
 */
export const RUNS: ExecutionHistoryRow[] = [
  { kind: 'manual', status: 'running', terminate: ACTION, finishedAt: undefined },
  { kind: 'scheduled', status: 'failed', retry: ACTION },
  { kind: 'human-edit', status: 'completed', detailLabel: 'Diff' },
  { kind: 'bot-edit', status: 'completed', detailLabel: false as const },
  { kind: 'compile', status: 'terminated', retry: ACTION },
  { kind: 'unknown', kindLabel: 'webhook', status: 'unknown', statusLabel: 'paused' },
].map((run, index) => ({
  id: `run-${index}`,
  startedAt: LATEST - index * HOUR_MS,
  finishedAt: LATEST - (index - 0.25) * HOUR_MS,
  ...run,
}));

/**
 * The defaults come first and the task's own fields last, which is how `refunds` becomes inactive.
 * The name also serves as id and task id, so it must be unique.
 */
export const IMPORT_TASKS: ImportTaskRecord[] = [
  { name: 'timetable', sourceType: 'url' },
  { name: 'payments-api', sourceType: 'git', platform: 'gitlab' },
  { name: 'handbook', sourceType: 'confluence' },
  { name: 'piers', sourceType: 'merrow_project', resourceTagLabel: '需求' },
  { name: 'refunds', sourceType: 'dingtalk', isActive: false },
].map((task) => ({
  id: task.name,
  taskId: task.name,
  sourceUrl: `https://ferries.example/${task.name}`,
  targetUri: `halvet://resources/${task.name}`,
  resourceKind: 'folder',
  isActive: true,
  watchInterval: 1440,
  createdAt: new Date(LATEST).toISOString(),
  lastExecutionStatus: 'empty',
  ...task,
}));
