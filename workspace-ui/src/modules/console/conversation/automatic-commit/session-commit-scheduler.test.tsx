/*
 * Runs whole conversations against a scripted bot and checks when a commit is sent, how often, and
 * what is recorded. Each `openWindow` call plays one browser window, and windows opened in the
 * same test share local storage, which is how a later one finds the commits of an earlier one.
 * Storage is cleared and the lock manager replaced before each test.
 */
import type { ToolTask } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { HalvetBotService } from '../../options/bot-service';
import { scriptedBot, settle } from '../testing/scripted-bot';

type Commit = NonNullable<HalvetBotService['commitSession']>;

const HOUR = 3_600_000;

const accepting = () => vi.fn<Commit>(async () => ({ status: 'accepted', taskId: 't1' }));

function openWindow(commit: Commit, readTask?: HalvetBotService['getSessionCommitTask']) {
  const onAccepted = vi.fn();
  const automaticCommit = { recoveryKey: 'key', readTask, onAccepted, resolveTask: <T,>(task: T) => task };
  return { ...scriptedBot({ commit, automaticCommit }), onAccepted };
}

beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal('navigator', { locks: { request: (_: string, __: object, task: () => unknown) => task() } });
  onTestFinished(() => void vi.unstubAllGlobals());
});

test('Leaving commits a new turn once its messages are saved, but not a history that was only read', async () => {
  const commit = accepting();
  const { store, exchange, saved } = openWindow(commit);
  await exchange('Q', 'A');
  store.selectSession('s2');
  await expect.poll(() => commit).toHaveBeenCalledTimes(1);
  expect(saved()).toHaveLength(2);

  // The history must have finished loading, or leaving it would not show that a history at rest is
  // skipped.
  await expect.poll(() => store.getSnapshot().status).toBe('idle');
  store.selectSession();
  await settle();
  expect(commit).toHaveBeenCalledTimes(1);
});

test.each([
  ['is still running', { id: 't0', kind: 'memory', status: 'running' }, 0],
  ['is unknown', undefined, 0],
  ['failed', { id: 't0', kind: 'memory', status: 'failed' }, 1],
] as const)(
  'The next window repeats an unanswered commit only if its task failed: it %s',
  async (_, task, posts) => {
    // The rejection leaves an attempted record without a result, which is the state the second
    // window has to resolve.
    const lost = vi.fn<Commit>().mockRejectedValue(new Error('Connection lost'));
    const first = openWindow(lost);
    await first.exchange('Q', 'A');
    first.store.stop();
    await expect.poll(() => lost).toHaveBeenCalled();

    const commit = accepting();
    const readTask = vi.fn(async () => task);
    openWindow(commit, readTask);
    await settle();
    expect(readTask).toHaveBeenCalled();
    // A running task is taken over as accepted and an unknown one stays unconfirmed, so neither is
    // posted. Only the failed task leads to a new request.
    expect(commit).toHaveBeenCalledTimes(posts);
  },
);

function useFakeClock(): void {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
}

test('A conversation is committed an hour after its last answer, and again an hour after that task failed', async () => {
  useFakeClock();
  const commit = accepting();
  const { store, exchange, onAccepted } = openWindow(commit);
  await exchange('Q1', 'A1');
  await vi.advanceTimersByTimeAsync(HOUR * 0.75);
  await exchange('Q2', 'A2');
  // By now 1.5 hours have passed since the first answer but only 0.75 since the second, which
  // restarted the wait. The next two hours carry the clock past the full hour.
  await vi.advanceTimersByTimeAsync(HOUR * 0.75);
  expect(commit).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(HOUR * 2);
  expect(onAccepted.mock.calls).toEqual([['t1']]);

  // Passing false means that the task was found but failed, so the result is dropped without
  // asking the server and a new hour begins.
  await store.scheduler?.retry('t1', false);
  await vi.advanceTimersByTimeAsync(HOUR);
  expect(commit).toHaveBeenCalledTimes(2);
});

test('Hiding the page in mid-answer stops the reply and commits the turn before it', async () => {
  const commit = accepting();
  const { store, exchange, emit, saved } = openWindow(commit);
  await exchange('Q1', 'A1');
  const { turnId } = store.getSnapshot().messages[0]!;
  void store.send('Q2');
  await emit({ type: 'text', text: 'Par', delta: true });
  window.dispatchEvent(new Event('pagehide'));
  await expect.poll(() => saved().at(-1)).toBe('assistant: Par (cut)');
  expect(commit).toHaveBeenCalledTimes(1);
  // The single key belongs to the first turn. Its pending and attempted records are gone, and the
  // reply that was cut off has left none.
  expect(Object.keys(localStorage)).toEqual([expect.stringMatching(`${turnId}.*:result$`)]);
});

const serverTask = (id: string, status: ToolTask['status']): ToolTask => ({ id, kind: 'memory', status });

// The last column is the result after the retry. A failed or missing task clears the record, so
// the checkpoint is open again and has no result.
test.each([
  ['still runs', serverTask('t1', 'running'), { status: 'accepted', taskId: 't1' }],
  ['was replaced', serverTask('t2', 'running'), { status: 'accepted', taskId: 't2' }],
  ['has completed', serverTask('t1', 'completed'), { status: 'skipped', reason: 'no_messages' }],
  ['has failed', serverTask('t1', 'failed'), undefined],
  ['is gone', undefined, undefined],
])('A commit whose task is not found follows the session, where it %s', async (_, task, result) => {
  const { store, exchange } = openWindow(accepting(), async () => task);
  await exchange('Q', 'A');
  await store.commitSession('s1', new AbortController().signal);
  // Passing true makes the retry read the session's task, which here is the one from the table
  // row.
  await store.scheduler?.retry('t1', true);
  expect(store.getSnapshot().memoryCommit?.result).toEqual(result);
});

test('A commit that cannot be recorded is not sent', async () => {
  const commit = accepting();
  const { store, exchange } = openWindow(commit);
  await exchange('Q', 'A');
  // Storage access now throws, so the attempted record cannot be written and the submitter stops
  // before posting.
  vi.stubGlobal('localStorage', undefined);
  const result = await store.commitSession('s1', new AbortController().signal);
  expect(result).toEqual({ status: 'skipped', reason: 'storage_unavailable' });
  expect(commit).not.toHaveBeenCalled();
});
