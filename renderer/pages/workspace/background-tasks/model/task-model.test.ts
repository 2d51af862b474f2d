import type { BackgroundTask } from '@workspace-ui/server/tasks';
import { scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { canRetryTask } from './background-task';
import { retryTask } from './retry-task';
import { dedupeTasks, newestFirst, taskKpis } from './task-list';
import { taskProgressPercent, taskStageSteps } from './task-stages';
import { formatTaskDuration, queueWaitLabel } from './task-times';

const queues = (queue_status: object) => ({ result: { queue_status } });

test('a list is sorted newest first, whatever form its times have', () => {
  const tasks = [
    { task_id: 'none' },
    { task_id: 'seconds', created_at: '1700000001' },
    { task_id: 'iso', created_at: 1, created_at_iso: '2024-01-01T00:00:00Z' },
    { task_id: 'milliseconds', updated_at: 1_700_000_000_000 },
  ];
  expect(newestFirst(tasks).map((task) => task.task_id)).toEqual(['iso', 'seconds', 'milliseconds', 'none']);
});

test('only the newest task of a type on a resource stays, but every compile run does', () => {
  const types = ['add_resource', 'add_resource', 'session_commit', 'compile', 'compile'];
  const tasks = types.map((task_type, index) => ({
    task_id: `t${index}`,
    task_type,
    resource_id: 'halvet://a',
  }));
  expect(dedupeTasks(tasks).map((task) => task.task_id)).toEqual(['t0', 't2', 't3', 't4']);
});

test('the average leaves out active tasks and those that end before they start', () => {
  const kpis = taskKpis([
    { status: 'completed', created_at: 100, updated_at: 110 },
    { status: 'failed', created_at: 100, updated_at: 90 },
    { status: 'cancelled', created_at: 100, updated_at: 130 },
    { status: 'cancelling', created_at: 100 },
  ]);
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
  expect([-5, 59.9, 60, 61, 3600, 3661].map(formatTaskDuration)).toEqual([
    '< 1s',
    '59s',
    '1m',
    '1m 1s',
    '1h',
    '1h 1m',
  ]);
  expect(
    queueWaitLabel({ status: 'completed', created_at: 100, updated_at: 200, processing_seconds: 30 }),
  ).toBe('1m 10s');
});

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

test.each<[BackgroundTask, number]>([
  [queues({ Embedding: { processed: 10 }, Semantic: { processed: 1 } }), 75],
  [queues({ Semantic: { processed: 9 } }), 50],
  [{ stage: 'parsing' }, 40],
  [{}, 45],
])('the progress of %j is %i %%', (task, percent) => expect(taskProgressPercent(task)).toBe(percent));

test.each([
  ['add_resource', true],
  ['fs_rm', false],
  ['compile', false],
])('a failed %s task can be retried: %s', (task_type, expected) => {
  expect(canRetryTask({ task_type, status: 'failed', resource_id: 'halvet://a' })).toBe(expected);
});

test.each([
  ['session_commit', 's/1', '/sessions/s%2F1/commit', { skippedReason: 'no_messages' }],
  ['add_resource', 'https://example.com/a', '/resources', {}],
  ['add_resource', 'halvet://resources/a', '/content/reindex', {}],
])('retrying %s of %s posts to %s', async (task_type, resource_id, path, outcome) => {
  const { client, requests } = scriptedClient(() => ({ reason: 'no_messages' }));
  expect(await retryTask(client, { task_type, resource_id })).toEqual(outcome);
  expect(requests).toMatchObject([{ path }]);
});
