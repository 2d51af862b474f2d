import type { ImportTaskStatus } from '@shared/data-plane';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  type ImportItem,
  ImportRun,
  type ImportRunOptions,
  type SentItem,
  UnansweredError,
} from './import-run';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const never = () => new Promise<never>(() => {});

const item = (name: string, send: ImportItem['send'] = async () => ({}), size = 1): ImportItem => ({
  id: name,
  name,
  uri: name,
  size,
  send,
});

function start(items: ImportItem[], options: Partial<ImportRunOptions> = {}) {
  const askToReplace = vi.fn<ImportRunOptions['askToReplace']>(async () => 'leaveOut');
  const run = new ImportRun({
    items,
    target: 'halvet://resources/',
    texts: { failed: 'failed', unanswered: 'no answer', taskLost: 'lost', takenMeanwhile: 'taken' },
    exists: async (uri) => uri.startsWith('old'),
    askToReplace,
    getTaskStatus: async () => ({ ok: true, state: 'completed' }),
    ...options,
  });
  return { run, askToReplace };
}

const statesOf = (run: ImportRun) =>
  Object.fromEntries(
    run.getSnapshot().items.map(({ item: { name }, status, reason }) => [name, reason ?? status]),
  );

test.each([
  ['replace', { old1: 'done', old2: 'done', new: 'done' }],
  ['leaveOut', { old1: 'leftOut', old2: 'leftOut', new: 'done' }],
  ['cancel', { old1: 'waiting', old2: 'waiting', new: 'waiting' }],
] as const)(
  'one question is asked for all taken addresses; after "%s" nothing else is sent',
  async (answer, expected) => {
    const askToReplace = vi.fn(async () => answer);
    const { run } = start(
      ['old1', 'new', 'old2'].map((name) => item(name)),
      { askToReplace },
    );
    await vi.runAllTimersAsync();
    expect(askToReplace).toHaveBeenCalledOnce();
    expect(statesOf(run)).toEqual(expected);
  },
);

test('an address that cannot be looked at fails, and nothing is sent there', async () => {
  const send = vi.fn(async () => ({}));
  const exists = () => Promise.reject(new Error('busy'));
  const { run } = start([item('a', send)], { exists });
  await vi.runAllTimersAsync();
  expect(statesOf(run)).toEqual({ a: 'busy' });
  expect(send).not.toHaveBeenCalled();
});

test("a colleague's file that appears during the upload is kept, and the repetition asks about it", async () => {
  let isTaken = false;
  const exists = async () => isTaken;
  const upload: ImportItem['send'] = async (_, checkAddress) => {
    isTaken = true;
    await checkAddress();
    return {};
  };
  const { run } = start([item('a', upload)], { exists });
  await vi.runAllTimersAsync();
  expect(statesOf(run)).toEqual({ a: 'taken' });
  const { askToReplace } = start([item('a')], { exists, ownUris: run.ownUris });
  await vi.runAllTimersAsync();
  expect(askToReplace).toHaveBeenCalledOnce();
});

test.each<[string, number, () => Promise<SentItem>]>([
  ['whose indexing failed', 0, async () => ({ taskId: 't' })],
  ['whose answer was lost', 0, () => Promise.reject(new UnansweredError())],
  ['that was refused', 1, () => Promise.reject(new Error())],
])('after an item %s, its repetition asks about what stands there %i times', async (_, questions, send) => {
  const failed: ImportTaskStatus = { ok: true, state: 'failed' };
  const first = start([item('a', send)], { getTaskStatus: async () => failed });
  await vi.runAllTimersAsync();
  const { askToReplace } = start([item('a')], {
    ownUris: first.run.ownUris,
    exists: async () => true,
  });
  await vi.runAllTimersAsync();
  expect(askToReplace).toHaveBeenCalledTimes(questions);
});

test('an item that gets no answer holds up no other, and fails in the end', async () => {
  const names = ['silent', 'a', 'b', 'c', 'd', 'e'];
  const { run } = start(names.map((name) => item(name, name === 'silent' ? never : undefined)));
  await vi.advanceTimersByTimeAsync(1000);
  const others = { a: 'done', b: 'done', c: 'done', d: 'done', e: 'done' };
  expect(statesOf(run)).toEqual({ silent: 'sent', ...others });
  expect(run.isSending).toBe(true);
  await vi.advanceTimersByTimeAsync(61_000);
  expect(statesOf(run)).toEqual({ silent: 'no answer', ...others });
  const { isEnded, items } = run.getSnapshot();
  expect([isEnded, items[0]?.isUnanswered]).toEqual([true, true]);
});

test('three files are sent at a time', async () => {
  let [sent, most] = [0, 0];
  const send = async () => {
    most = Math.max(most, ++sent);
    await new Promise((resolve) => setTimeout(resolve, 10));
    sent--;
    return {};
  };
  start(Array.from({ length: 7 }, (_, index) => item(String(index), send)));
  await vi.runAllTimersAsync();
  expect(most).toBe(3);
});

test('a task that ends while another space is in use is told after the return, however late', async () => {
  const startedAt = Date.now();
  const getTaskStatus = async () =>
    Date.now() - startedAt < 3_600_000 ? 'elsewhere' : ({ ok: true, state: 'completed' } as const);
  const { run } = start([item('a', async () => ({ taskId: 't' }))], { getTaskStatus });
  await vi.advanceTimersByTimeAsync(3_500_000);
  expect(statesOf(run)).toEqual({ a: 'processing' });
  await vi.runAllTimersAsync();
  expect(statesOf(run)).toEqual({ a: 'done' });
});

test.each<[string, ImportTaskStatus, string]>([
  ['fails', { ok: true, state: 'failed', detail: 'no text' }, 'no text'],
  ['is lost', { ok: false, state: 'failed', isMissing: true }, 'lost'],
  ['cannot be asked for any more', { ok: false, state: 'failed' }, 'lost'],
])('a task that runs for minutes and then %s is followed to its end', async (_, end, expected) => {
  const startedAt = Date.now();
  const getTaskStatus = vi.fn(
    async (): Promise<ImportTaskStatus> =>
      Date.now() - startedAt < 300_000 ? { ok: true, state: 'processing' } : end,
  );
  const { run } = start([item('a', async () => ({ taskId: 't' }))], { getTaskStatus });
  await vi.advanceTimersByTimeAsync(299_000);
  expect(statesOf(run)).toEqual({ a: 'processing' });
  expect(getTaskStatus.mock.calls.length).toBeLessThan(60);
  await vi.runAllTimersAsync();
  expect(statesOf(run)).toEqual({ a: expected });
});
