import type { BackgroundTask } from '@workspace-ui/server/tasks';
import { expect, test } from 'vitest';
import { unindexedResource } from './background-task';
import { repeatHint } from './task-labels';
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

test('only the newest import of a resource stays, but every compile run and memory extraction does', () => {
  const types = ['add_resource', 'add_resource', 'session_commit', 'session_commit', 'compile', 'compile'];
  const tasks = types.map((task_type, index) => ({
    task_id: `t${index}`,
    task_type,
    resource_id: 'halvet://a',
  }));
  expect(dedupeTasks(tasks).map((task) => task.task_id)).toEqual(['t0', 't2', 't3', 't4', 't5']);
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

test.each<[string, BackgroundTask, string | undefined, string | undefined]>([
  [
    'an import whose index failed',
    { task_type: 'add_resource', stage: 'processing_queue', resource_id: 'halvet://a' },
    'halvet://a',
    undefined,
  ],
  [
    'a web page whose index failed',
    {
      task_type: 'add_resource',
      stage: 'processing_queue',
      resource_id: 'https://a.example',
      result: { root_uri: 'halvet://a' },
    },
    'halvet://a',
    undefined,
  ],
  ['a reindex', { task_type: 'admin_reindex', resource_id: 'halvet://a' }, 'halvet://a', undefined],
  [
    'an import that failed before its file was stored',
    { task_type: 'add_resource', stage: 'parsing', resource_id: 'halvet://a' },
    undefined,
    'To try again, import it again',
  ],
  [
    'a memory extraction',
    { task_type: 'session_commit', stage: 'processing_queue', resource_id: 's' },
    undefined,
    'To try again, sync the session on the Activity page',
  ],
  ['a deletion', { task_type: 'fs_rm', resource_id: 'halvet://a' }, undefined, undefined],
])('what can be done after %s', (_, fields, resource, hint) => {
  const task = { ...fields, status: 'failed' };
  expect([unindexedResource(task), repeatHint(task, 'en-US')]).toEqual([resource, hint]);
});
