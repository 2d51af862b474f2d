/*
 * Drives the command store through a real client with a fake `fetch`, so that each test decides
 * when and how the server answers. Most of them check what happens when an answer, a cancellation,
 * a new session or the end of the console arrive in an awkward order. They look at the records in
 * the snapshot and at the calls to `track` and `tellOutcome`.
 */
import { createKxClient } from '@workspace-ui/client/create-kx-client';
import { expect, test, vi } from 'vitest';
import { CommandStore } from './command-store';

/** A store whose server answers only when told to, and ignores aborts. */
function startStore() {
  // One entry for each request, in the order sent; calling it sends the answer.
  const answers: ((result: unknown) => void)[] = [];
  const fetch = () =>
    new Promise<Response>((resolve) => answers.push((result) => resolve(Response.json({ result }))));
  const track = vi.fn(({ id }) => id);
  const tellOutcome = vi.fn();
  const store = new CommandStore({ client: createKxClient({ fetch }), track, tellOutcome });
  const stop = store.start();
  // The request goes out some time after `execute` is called, so tests wait here until its answer
  // function exists.
  const request = (index: number) => vi.waitUntil(() => answers[index]);
  return { store, stop, track, tellOutcome, request, state: store.getSnapshot };
}

test('a late answer touches neither the cancelled record nor the next command', async () => {
  const { store, track, request, state } = startStore();
  const first = store.execute('add-resource https://a');
  const answerFirst = await request(0);
  store.cancel();
  // Cancelling frees the store at once, so this command starts although the first request is still
  // open. The next one is ignored, because “status” is running.
  void store.execute('status');
  void store.execute('health');
  // The answer names a task, so handling it by mistake would show up as a call to `track`.
  answerFirst({ task_id: 't' });
  await first;
  expect(state()).toMatchObject({
    isExecuting: true,
    records: [
      { status: 'error', localMessage: { code: 'cancelled' } },
      { command: 'status', status: 'pending' },
    ],
  });
  expect(track).not.toHaveBeenCalled();
});

test('a result that reports an error fails its record and can be retried', async () => {
  const { store, request, state } = startStore();
  const first = store.execute('mkdir halvet://a');
  (await request(0))({ status: 'error' });
  await first;
  const second = store.retry();
  (await request(1))({ status: 'ok' });
  await second;
  // The successful retry has cleared the failed command, so this one does nothing and the records
  // stay at two.
  await store.retry();
  expect(state().records).toMatchObject([
    { status: 'error', content: { lines: ['Status: error'] } },
    { status: 'success' },
  ]);
});

test('a new session can keep the history, but the clear command never does', async () => {
  const { store, state } = startStore();
  await store.execute('help');
  store.clear(true);
  expect(state()).toMatchObject({ records: [], history: [{ command: 'help' }] });
  // The clear command is not recorded itself, so both lists end up empty.
  await store.execute('/clear');
  expect(state()).toMatchObject({ records: [], history: [] });
});

test.each([
  ['a write', 'mkdir halvet://a', {}, [{ ok: true, text: '“mkdir halvet://a”已完成' }]],
  ['a refused write', 'mkdir halvet://a', { status: 'error' }, [{ ok: false }]],
  ['a read', 'find a', {}, []],
])('after the console has gone, the end of %s is told if it matters', async (_, line, result, told) => {
  const { store, stop, tellOutcome, request } = startStore();
  const run = store.execute(line);
  const answer = await request(0);
  // Stopping comes before the answer: it lets a write go on and marks it as left, but aborts a
  // read.
  stop();
  answer(result);
  await run;
  expect(tellOutcome.mock.calls.flat()).toMatchObject(told);
});

test('a new session during a write tells how that ends', async () => {
  const { store, tellOutcome, request } = startStore();
  void store.execute('mkdir halvet://a');
  // The request must have been sent first, as the run counts as a write only from then on.
  await request(0);
  store.clear(true);
  expect(tellOutcome.mock.calls.flat()).toMatchObject([
    { ok: false, text: expect.stringMatching(/服务器未确认.*\n.*已取消/) },
  ]);
});

// A lost answer leaves open whether a write was carried out, so it gets a message of its own; a
// read does not.
test.each([
  ['mkdir halvet://a', 'unanswered'],
  ['find a', undefined],
])('%s, whose answer is lost, ends with the message %s', async (line, code) => {
  const fetch = async () => {
    throw new TypeError('reset');
  };
  const store = new CommandStore({ client: createKxClient({ fetch }) });
  store.start();
  await store.execute(line);
  const [record] = store.getSnapshot().records;
  expect([record?.status, record?.localMessage?.code]).toEqual(['error', code]);
});
