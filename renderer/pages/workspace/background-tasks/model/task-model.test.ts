/*
 * Checks the task model without a server: sorting, merging, key figures, durations, stages,
 * progress and retries run on literal tasks. Only the last test needs requests, which a scripted
 * client answers from an array. Expected values depend on the thresholds and fallbacks in the
 * model, so a change to those shows up here.
 */
import type { BackgroundTask } from '@workspace-ui/server/tasks';
import { scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { retryUri } from './background-task';
import { listRecentAndActive } from './list-recent-and-active';
import { dedupeTasks, newestFirst, taskKpis } from './task-list';
import { taskProgressPercent, taskStageSteps } from './task-stages';
import { formatTaskDuration, queueWaitLabel } from './task-times';

/**
 * Wraps queue counts in the place where the stage code looks for them, `result.queue_status`.
 */
const queues = (queue_status: object) => ({ result: { queue_status } });

test('a list is sorted newest first, whatever form its times have', () => {
  // The tasks cover a missing time, seconds in a string, an ISO time beside a conflicting number,
  // and milliseconds under `updated_at` alone.
  const tasks = [
    { task_id: 'none' },
    { task_id: 'seconds', created_at: '1700000001' },
    { task_id: 'iso', created_at: 1, created_at_iso: '2024-01-01T00:00:00Z' },
    { task_id: 'milliseconds', updated_at: 1_700_000_000_000 },
  ];
  // The ISO time wins over `created_at: 1`, and 1700000001 seconds is one second later than
  // 1,700,000,000,000 ms. A task without a time counts as 0 and comes last.
  expect(newestFirst(tasks).map((task) => task.task_id)).toEqual(['iso', 'seconds', 'milliseconds', 'none']);
});

test('only the newest task of a type on a resource stays, but every compile run and commit does', () => {
  const types = ['add_resource', 'add_resource', 'session_commit', 'session_commit', 'compile', 'compile'];
  const tasks = types.map((task_type, index) => ({
    task_id: `t${index}`,
    task_type,
    resource_id: 'halvet://a',
  }));
  // Only `t1` goes, because `t0` has the same type and resource. The first one stays, so the input
  // has to be newest first.
  expect(dedupeTasks(tasks).map((task) => task.task_id)).toEqual(['t0', 't2', 't3', 't4', 't5']);
});

test('the average leaves out active tasks and those that end before they start', () => {
  const kpis = taskKpis([
    { status: 'completed', created_at: 100, updated_at: 110 },
    { status: 'failed', created_at: 100, updated_at: 90 },
    { status: 'cancelled', created_at: 100, updated_at: 130 },
    { status: 'cancelling', created_at: 100 },
  ]);
  // The completed task took 10 s and the cancelled one 30 s, which averages 20. The failed one
  // ends before it starts and adds no duration, yet it still counts in the total, so the success
  // rate is 1 of 4. The cancelling task counts as running.
  expect(kpis).toEqual({
    total: 4,
    completed: 1,
    running: 1,
    pending: 0,
    failed: 1,
    successRate: 25,
    avgSec: 20,
  });
});

test('durations are written in their two largest units', () => {
  // Fractions are cut off, so 59.9 stays below a minute, and 3661 loses its last second because
  // hours are followed by minutes only.
  expect([-5, 59.9, 60, 61, 3600, 3661].map(formatTaskDuration)).toEqual([
    '< 1s',
    '59s',
    '1m',
    '1m 1s',
    '1h',
    '1h 1m',
  ]);
  // 100 seconds in total less 30 of processing leaves 70.
  expect(
    queueWaitLabel({ status: 'completed', created_at: 100, updated_at: 200, processing_seconds: 30 }),
  ).toBe('1m 10s');
});

// Each row gives a task and the states of its steps in order. Queue counts prove that parsing is
// over even if the task failed, whereas a failure without them belongs to the parse step. The
// connector has a fourth step for its authentication.
test.each<[string, BackgroundTask, string]>([
  [
    'failed in a queue',
    { status: 'failed', ...queues({ Semantic: { processed: 3 }, Embedding: { error_count: 2 } }) },
    'completed completed failed',
  ],
  ['failed before the queues', { status: 'failed' }, 'failed pending pending'],
  ['parsing', { status: 'running', stage: ' Parsing' }, 'running pending pending'],
  ['past parsing', { status: 'running', stage: 'extracting' }, 'completed running running'],
  [
    'a waiting connector',
    { status: 'pending', task_type: 'connector_import' },
    'pending pending pending pending',
  ],
])('the steps of a task: %s', (_, task, states) => {
  expect(
    taskStageSteps(task, 'en-US')
      .map(({ state }) => state)
      .join(' '),
  ).toBe(states);
});

// Ten embedded items give 50 + 50 × 10/20 = 75, whatever the other queue says. Nine summarised
// items exceed the cap of five and stop at 50. Without queues the stage decides, and 45 stands for
// no stage.
test.each<[BackgroundTask, number]>([
  [queues({ Embedding: { processed: 10 }, Semantic: { processed: 1 } }), 75],
  [queues({ Semantic: { processed: 9 } }), 50],
  [{ stage: 'parsing' }, 40],
  [{}, 45],
])('the progress of %j is %i %%', (task, percent) => expect(taskProgressPercent(task)).toBe(percent));

const PAGE = 'halvet://resources/page';

// The web page's own address can't be reindexed, so the URI comes from `root_uri` in its result.
test.each<[string, BackgroundTask, string | undefined]>([
  ['whose index failed', { task_type: 'add_resource', stage: 'processing_queue', resource_id: PAGE }, PAGE],
  [
    'of a web page whose index failed',
    {
      task_type: 'add_resource',
      stage: 'processing_queue',
      resource_id: 'https://a.b',
      result: { root_uri: PAGE },
    },
    PAGE,
  ],
  ['that stored nothing', { task_type: 'add_resource', stage: 'parsing', resource_id: PAGE }, undefined],
  ['that indexed', { task_type: 'admin_reindex', resource_id: PAGE }, PAGE],
  ['that deleted', { task_type: 'fs_rm', stage: 'processing_queue', resource_id: PAGE }, undefined],
  ['that extracted memories', { task_type: 'session_commit', resource_id: 's1' }, undefined],
])('a retry of a failed task %s', (_, task, uri) => {
  // The status is set here for each row, so that the same task is tried both as failed and as
  // completed.
  expect(retryUri({ ...task, status: 'failed' })).toBe(uri);
  expect(retryUri({ ...task, status: 'completed' })).toBeUndefined();
});

test('active and failed tasks stay listed behind 200 newer ones, until a failed one is repeated with success', async () => {
  const task = (task_id: string, status: string, resource_id: string, hoursAgo: number) => {
    const created_at = Date.now() / 1000 - hoursAgo * 3600;
    return { task_id, task_type: 'add_resource', status, resource_id, created_at };
  };
  // The order is newest first, because the scripted client cuts its answer to the limit without
  // sorting. With a limit of 1, resource `b` thus yields `repeated`.
  const stored = [
    ...Array.from({ length: 200 }, (_, index) => task(`new ${index}`, 'completed', `new ${index}`, 0)),
    task('waiting', 'pending', 'a', 1),
    task('repeated', 'completed', 'b', 2),
    task('failed, then repeated', 'failed', 'b', 3),
    task('failed', 'failed', 'c', 4),
    task('failed yesterday', 'failed', 'd', 25),
  ];
  const { client } = scriptedClient(({ query }) =>
    stored
      .filter(({ status }) => !query.status || status === query.status)
      .filter(({ resource_id }) => !query.resource_id || resource_id === query.resource_id)
      .slice(0, Number(query.limit)),
  );
  // Deduplication drops the failed task on `b` behind its newer success. The one on `d` is 25
  // hours old and falls outside the 24 hours for failed tasks.
  const tasks = dedupeTasks(await listRecentAndActive(client, {}, {}));
  expect(tasks.slice(200).map(({ task_id }) => task_id)).toEqual(['waiting', 'repeated', 'failed']);
});
