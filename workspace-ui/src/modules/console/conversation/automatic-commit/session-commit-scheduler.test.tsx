import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { HalvetBotService } from '../service/bot-service';
import { scriptedBot, settle } from '../testing/scripted-bot';

type Commit = NonNullable<HalvetBotService['commitSession']>;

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
  const { store, exchange, saved, shown } = openWindow(commit);
  await exchange('Q', 'A');
  store.selectSession('s2');
  await expect.poll(() => commit).toHaveBeenCalledTimes(1);
  expect(saved()).toHaveLength(2);

  await expect.poll(shown).toHaveLength(2);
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
    expect(commit).toHaveBeenCalledTimes(posts);
  },
);
