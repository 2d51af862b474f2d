/*
 * Checks the task tracker against scripted task services under fake timers: when it polls, how
 * failures delay the next poll, and what ends, shares or removes a task. Most tests build a
 * running tracker through `tracking`, move the clock with `after`, and then read the snapshot or
 * count the calls to `getTask`. The last test leaves the tracker out and sends canned responses
 * through a real client and the task service.
 */
import { KxClientError } from '@workspace-ui/client/kx-client-error';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createKxClient } from '../client/create-kx-client';
import { classifyTaskQueryError, type TaskRecord, type TaskService } from './task-model';
import { createTaskService } from './task-service';
import { createTaskTracker } from './task-tracker';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/**
 * The async form also lets promises settle, so an answer has been applied before the next
 * expectation. `after(0)` is enough for a poll that is already due.
 */
const after = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** A running tracker with one source. Tasks answer as `answer` says. */
function tracking(answer: (id: string, signal: AbortSignal) => Partial<TaskRecord> | Promise<TaskRecord>) {
  // The answer is spread last, so `{}` means a task that is still running, and an answer may even
  // replace the id.
  const getTask = vi.fn<TaskService['getTask']>(async (id, signal) => ({
    id,
    status: 'running',
    ...(await answer(id, signal)),
  }));
  const tracker = createTaskTracker();
  const source = tracker.source(['scope'], { getTask });
  const stop = tracker.start();
  return { tracker, source, getTask, stop, task: () => tracker.getSnapshot()[0] };
}

/**
 * Keeps a poll in flight for the whole test.
 */
const never = () => new Promise<TaskRecord>(() => {});
const missing = () =>
  Promise.reject(new KxClientError({ code: 'NOT_FOUND', message: 'gone', statusCode: 404 }));

test('a task is followed to its end and to its result', async () => {
  // The first answer is taken at 0 ms, the second one interval later, at 3000 ms. The task's URI
  // has to come from `to`, as `uri` holds no usable one.
  const answers: Partial<TaskRecord>[] = [
    { stage: 'parsing' },
    { status: 'completed', result: { uri: 'bad', to: 'halvet://resources/a' } },
  ];
  const { tracker, source, getTask, task } = tracking(() => answers.shift()!);
  tracker.track({ id: 't1', kind: 'resource' }, source);
  await after(0);
  expect(task()).toMatchObject({ kind: 'resource', status: 'running', stage: 'parsing' });
  await after(3000);
  expect(task()).toMatchObject({ status: 'completed', uri: 'halvet://resources/a' });
  // Time for twenty more intervals, yet the count stays at two because the task is over.
  await after(60_000);
  expect(getTask).toHaveBeenCalledTimes(2);
});

test.each(['completed', 'failed', 'cancelled'])('a task that has %s is announced once', async (status) => {
  const { tracker } = tracking(() => ({}));
  const onTaskEnd = vi.fn();
  const answers = ['running', status];
  const getTask = async (id: string) => ({ id, status: answers.shift()! });
  // `onTaskEnd` belongs to a source, so this test adds a second source with its own service to the
  // same tracker.
  const key = tracker.track({ id: 't1' }, tracker.source(['other'], { getTask }, { onTaskEnd }));
  await after(0);
  expect(onTaskEnd).not.toHaveBeenCalled();
  await after(3000);
  // Asking again after the end must not announce it again: the entry remembers that its end was
  // reported.
  tracker.requery(key);
  await after(3000);
  expect(onTaskEnd).toHaveBeenCalledOnce();
});

test('failures wait longer and longer, at most thirty seconds', async () => {
  // An answer with another task's id counts as a failure.
  const { tracker, source, getTask, task } = tracking((id) => ({ id: `other ${id}` }));
  tracker.track({ id: 't1' }, source);
  await after(0);
  expect(task()?.queryError).toEqual({ code: 'invalid-response' });
  // The 3000 ms interval doubles with each failure: 6000, 12,000, 24,000. The next step would be
  // 48,000 and is cut to 30,000.
  for (const delay of [6000, 12_000, 24_000, 30_000, 30_000]) {
    const before = getTask.mock.calls.length;
    // Stopping 1 ms short and then taking that last step pins the poll to the exact moment.
    await after(delay - 1);
    expect(getTask).toHaveBeenCalledTimes(before);
    await after(1);
    expect(getTask).toHaveBeenCalledTimes(before + 1);
  }
});

test('four questions at once over all sources; the fifth waits for an end', async () => {
  // Holds one function per open question, in the order asked; calling it makes that question fail.
  const ends: (() => void)[] = [];
  const { tracker, source, getTask } = tracking(
    () => new Promise((_, reject) => ends.push(() => reject(new Error('busy')))),
  );
  // A different identity gives a second source, so the limit of four is shown to hold for the
  // tracker and not per source.
  const other = tracker.source(['other scope'], source.service);
  for (const id of ['1', '2', '3']) tracker.track({ id }, source);
  for (const id of ['4', '5']) tracker.track({ id }, other);
  await after(10_000);
  expect(getTask.mock.calls.map(([id]) => id)).toEqual(['1', '2', '3', '4']);
  // Fails the question for task 2. Its slot goes to task 5 at once, while task 2 has to wait out
  // its delay.
  ends[1]!();
  await after(0);
  expect(getTask.mock.lastCall![0]).toBe('5');
});

test('a final state never reopens, neither by the host nor by a late answer', async () => {
  let answer = (_: TaskRecord) => {};
  const { tracker, source, task } = tracking(
    () =>
      new Promise((resolve) => {
        // Keeps the resolver, so that the answer can arrive after the host has already completed
        // the task.
        answer = resolve;
      }),
  );
  const key = tracker.track({ id: 't1' }, source);
  await after(0);
  tracker.update(key, { status: 'completed' });
  tracker.update(key, { status: 'running' });
  answer({ id: 't1', status: 'running' });
  await after(0);
  expect(task()?.status).toBe('completed');
});

test('the host updates its own tasks', async () => {
  const { tracker, source, getTask, task } = tracking(never);
  // The host origin keeps the task from being polled. Its `file:` address is no resource URI, so
  // the snapshot carries `uri: undefined`.
  const key = tracker.track({ id: 'upload', uri: 'file:///x' }, source, { origin: 'host' });
  tracker.update(key, { status: 'running', counts: { completed: 1, total: 2, failed: 0 } });
  await after(10_000);
  expect(getTask).not.toHaveBeenCalled();
  expect(task()).toMatchObject({ uri: undefined, counts: { completed: 1 } });
});

test('one task with two origins is one entry', () => {
  const { tracker, source } = tracking(never);
  const key = tracker.track({ id: 't1' }, source, { origin: 'command' });
  expect(tracker.track({ id: 't1' }, source)).toBe(key);
  // A blank id still yields a key, but no entry is added, as the single snapshot below confirms.
  expect(tracker.track({ id: ' ' }, source)).toBe('source-0: ');
  expect(tracker.getSnapshot().map(({ origins }) => origins)).toEqual([['command', 'tool']]);
});

test.each([
  ['memory', 1, undefined],
  ['compile', 2, 'not-found'],
] as const)(
  'a missing %s task is asked about %d times, until someone wants to know',
  async (kind, asked, code) => {
    const { tracker, source, getTask, task } = tracking(missing);
    // A missing memory task is dropped after one question without an error; a missing compile task
    // is asked about twice and then reports `not-found`.
    const key = tracker.track({ id: 't1', kind }, source);
    await after(6000);
    expect(getTask).toHaveBeenCalledTimes(asked);
    // With no new answer coming, the error read below is the one `requery` left: kept for compile,
    // cleared for memory.
    getTask.mockImplementation(never);
    tracker.requery(key);
    expect(task()?.queryError?.code).toBe(code);
    await after(0);
    expect(getTask).toHaveBeenCalledTimes(asked + 1);
  },
);

test('a task goes with its last owner; one without an owner stays', () => {
  const { tracker, source } = tracking(never);
  const [a, b] = [{}, {}];
  const owned = tracker.track({ id: 'owned' }, source, { owner: a });
  tracker.track({ id: 'owned' }, source, { owner: b });
  const free = tracker.track({ id: 'free' }, source);
  // `free` was first tracked without an owner, so this owner is not recorded and its `untrack`
  // below changes nothing.
  tracker.track({ id: 'free' }, source, { owner: a });
  const ids = () => tracker.getSnapshot().map(({ id }) => id);
  tracker.untrack(free, a);
  tracker.untrack(owned, a);
  expect(ids()).toEqual(['owned', 'free']);
  tracker.untrack(owned, b);
  tracker.untrack(free);
  expect(ids()).toEqual([]);
});

test('releasing a source removes its tasks and aborts their polls', async () => {
  const signals: AbortSignal[] = [];
  const { tracker, source } = tracking((_, signal) => {
    signals.push(signal);
    return never();
  });
  // The array is new but its elements are equal, so the existing source comes back.
  expect(tracker.source(['scope'], source.service)).toBe(source);
  const releases = [tracker.retain(source), tracker.retain(source)];
  tracker.track({ id: '1' }, source);
  tracker.track({ id: '2' }, source);
  await after(0);
  releases[0]!();
  // A second call of the same release does not count, so the other holder still keeps both tasks.
  releases[0]!();
  expect(tracker.getSnapshot()).toHaveLength(2);
  const changed = vi.fn();
  tracker.subscribe(changed);
  releases[1]!();
  expect(tracker.getSnapshot()).toEqual([]);
  // Both tasks go in a single publish, not one each.
  expect(changed).toHaveBeenCalledOnce();
  expect(signals.map(({ aborted }) => aborted)).toEqual([true, true]);
});

test('a stopped tracker asks nothing, and goes on where it was', async () => {
  const { tracker, source, getTask, stop } = tracking(never);
  tracker.track({ id: 't1' }, source);
  await after(0);
  stop();
  await after(60_000);
  expect(getTask).toHaveBeenCalledOnce();
  // The first question was never answered, so the restart asks it again.
  tracker.start();
  await after(0);
  expect(getTask).toHaveBeenCalledTimes(2);
});

test("the server's answer is read for what it is", async () => {
  const ask = (result: unknown) =>
    createTaskService(createKxClient({ fetch: async () => Response.json({ result }) })).getTask(
      't/1',
      new AbortController().signal,
    );
  // `toEqual` overlooks undefined fields but not null ones, so the null stage must have become
  // undefined on the way.
  expect(await ask({ task_id: 't/1', task_type: 'compile', status: 'running', stage: null })).toEqual({
    id: 't/1',
    kind: 'compile',
    status: 'running',
  });
  expect(classifyTaskQueryError(await ask(null).catch((error) => error)).code).toBe('invalid-response');
});
