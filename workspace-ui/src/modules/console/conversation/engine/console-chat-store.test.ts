import { expect, onTestFinished, test, vi } from 'vitest';
import type { BotStreamEvent } from '../../options/bot-service';
import { neverAnswered, scriptedBot, settle } from '../testing/scripted-bot';
import type { ConsoleChatStore } from './console-chat-store';

const RESPONSE = '{"type":"request_user_input_response"}';

const text = (text: string): BotStreamEvent => ({ type: 'text', text, delta: true });

test.each([
  ['replaces', 'Final', 'Final'],
  ['that is empty keeps', '', 'Draft'],
])('A final text %s the streamed one', async (_, final, expected) => {
  const { store, emit, shown } = scriptedBot();
  const sent = store.send('Q');
  await emit(text('Dra'), text('ft'), { type: 'complete', text: final });
  expect(await sent).toBe(true);
  expect(shown()).toEqual(['user: Q', `assistant: ${expected}`]);
});

test('Fast tokens are shown together, and none is left out', async () => {
  const { store, emit } = scriptedBot();
  void store.send('Q');
  await settle();
  const onChange = vi.fn();
  store.subscribe(onChange);
  const tokens = Array.from({ length: 500 }, (_, index) => `${index} `);
  await emit(...tokens.map(text));
  const shownText = () => store.getSnapshot().streaming?.parts;
  await expect.poll(shownText).toEqual([{ type: 'text', text: tokens.join('') }]);
  expect(onChange.mock.calls.length).toBeLessThan(50);
});

test('Events wait for an open steer request, and its message takes its place at the next iteration', async () => {
  const { store, service, emit, saved } = scriptedBot();
  let accept = () => {};
  service.steer.mockReturnValue(
    new Promise((resolve) => {
      accept = () => resolve({ accepted: true });
    }),
  );
  void store.send('Q');
  await emit(text('one'));
  const steered = store.send('More');
  await emit(text(' two'), { type: 'iteration', iteration: 2 }, { type: 'complete', text: 'three' });
  expect(store.getSnapshot().streaming?.parts).toEqual([{ type: 'text', text: 'one' }]);

  accept();
  expect(await steered).toBe(true);
  await expect.poll(saved).toEqual(['user: Q', 'assistant: one two', 'user: More', 'assistant: three']);
  const [, , more, last] = store.getSnapshot().messages;
  expect(last?.turnId).toBe(more?.turnId);
});

test('The leftovers of a failed save go first, and block a commit until they are saved', async () => {
  const commit = vi.fn();
  const { store, service, exchange, saved } = scriptedBot({ commit });
  service.saveMessage.mockRejectedValueOnce(new Error('Full')).mockRejectedValueOnce(new Error('Full'));
  await exchange('Q1', 'A1');
  await expect(store.commitSession('s1', new AbortController().signal)).rejects.toThrow('Full');
  expect(commit).not.toHaveBeenCalled();
  expect(store.getSnapshot().persistenceError?.message).toBe('Full');

  await exchange('Q2', 'A2');
  await expect.poll(saved).toEqual(['user: Q1', 'assistant: A1', 'user: Q2', 'assistant: A2']);
});

test('The history is read after the saves, and keeps a mark that the server dropped', async () => {
  const { store, emit, shown } = scriptedBot();
  void store.send('Q');
  await emit(text('Par'));
  store.selectSession('s1');
  expect(await store.send('Too early')).toBe(false);
  await expect.poll(shown).toEqual(['user: Q', 'assistant: Par (cut)']);
  expect(store.getSnapshot().responseComplete).toBeUndefined();
});

const leaveRemoved = (store: ConsoleChatStore) => {
  store.forgetSession('s1');
  store.selectSession();
};

test.each<[string, (store: ConsoleChatStore) => unknown, string[], number]>([
  ['closing the console', (store) => store.stop(), ['user: Q', 'assistant: Par (cut)'], 1],
  ['another session', (store) => store.selectSession('s2'), ['user: Q', 'assistant: Par (cut)'], 1],
  ['a change of scope', (store) => store.stop({ scopeChanged: true }), ['user: Q'], 0],
  [
    'a change of scope that waited',
    (store) => store.finish().then(() => store.stop({ scopeChanged: true })),
    ['user: Q', 'assistant: Par (cut)'],
    1,
  ],
  ['removing the session', leaveRemoved, ['user: Q'], 1],
])(
  'The question is saved at once. After %s the server is told to stop, and the part of the answer saved, where that is safe',
  async (...row) => {
    const [, leave, expected, interrupts] = row;
    const { store, service, emit, saved } = scriptedBot();
    void store.send('Q');
    await emit(text('Par'));
    await expect.poll(saved).toEqual(['user: Q']);
    leave(store);
    for (let turn = 0; turn < 5; turn++) await settle();
    expect(saved()).toEqual(expected);
    expect(service.interrupt).toHaveBeenCalledTimes(interrupts);
  },
);

test('A further message that the server never confirms lets the answer go on', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const { store, service, emit, shown } = scriptedBot();
  service.steer.mockImplementation(neverAnswered);
  const sent = store.send('Q');
  await emit(text('A'));
  const steered = store.send('More');
  await emit({ type: 'complete', text: 'Answer' });
  await vi.advanceTimersByTimeAsync(10_000);
  expect([await steered, await sent]).toEqual([false, true]);
  expect(shown()).toEqual(['user: Q', 'assistant: Answer']);
});

test.each<[string, BotStreamEvent, string[]]>([
  ['reasoning is neither saved nor sent again', { type: 'reasoning', text: 'Hm', delta: true }, []],
  ['a text is saved with it', text('Star'), [`user: ${RESPONSE}`, 'assistant: Star (cut)']],
])('A response to cards whose reply breaks off after %s', async (_, event, expected) => {
  const { store, service, emit, cut, exchange, saved } = scriptedBot();
  const stream = vi.spyOn(service, 'stream');
  const onDelivered = vi.fn();
  void store.send(RESPONSE, onDelivered);
  await emit(event);
  await cut();
  expect(onDelivered).toHaveBeenCalledTimes(expected.length > 0 ? 1 : 0);

  await exchange('never mind', 'A');
  expect(stream.mock.lastCall?.[0].text).toBe('never mind');
  await expect.poll(saved).toEqual([...expected, 'user: never mind', 'assistant: A']);
});

/** Sends a first question whose session the server creates only when the test calls `create`. */
function askBeforeSessionExists() {
  const bot = scriptedBot();
  let create = () => {};
  bot.service.createSession.mockImplementation(
    (signal) =>
      new Promise((resolve, reject) => {
        create = () => resolve({ id: 's1', title: 's1' });
        signal.addEventListener('abort', () => reject(signal.reason));
      }),
  );
  const sent = bot.store.send('Q');
  return { ...bot, sent, create };
}

test.each<[string, (store: ConsoleChatStore) => unknown, string[], string | undefined]>([
  ['a new conversation', (store) => store.selectSession(), ['user: Q'], undefined],
  ['another session', (store) => store.selectSession('s2'), ['user: Q'], 's2'],
  ['closing the console', (store) => store.stop(), ['user: Q'], undefined],
  ['Stop', (store) => store.abort(), ['user: Q'], 's1'],
  ['a change of scope', (store) => store.stop({ scopeChanged: true }), [], undefined],
])('While the session is being created, %s saves the question where that is safe', async (...row) => {
  const [, leave, expected, shownSession] = row;
  const { store, service, sent, create, saved } = askBeforeSessionExists();
  leave(store);
  await settle();
  create();
  expect(await sent).toBe(false);
  await expect.poll(saved).toEqual(expected);
  expect(service.saveMessage.mock.calls.map(([id]) => id)).toEqual(expected.map(() => 's1'));
  expect(store.getSnapshot().sessionId).toBe(shownSession);
});

test('Stop gives up on a session that the server never creates, and takes the question from the list', async () => {
  vi.useFakeTimers();
  const { store, sent, shown } = askBeforeSessionExists();
  await store.abort();
  await vi.advanceTimersByTimeAsync(3000);
  vi.useRealTimers();
  await sent;
  expect([store.getSnapshot().status, shown()]).toEqual(['idle', []]);
});

test('A question whose session is refused leaves only the error, and is not sent along with the next', async () => {
  const { store, service, exchange, shown, saved } = scriptedBot();
  const stream = vi.spyOn(service, 'stream');
  const onSession = vi.fn();
  for (const reason of ['Busy', 'Full']) {
    service.createSession.mockRejectedValueOnce(new Error(reason));
    await store.send('Q', undefined, onSession);
    expect(shown()).toEqual([`system: ${reason}`]);
  }
  expect(onSession).not.toHaveBeenCalled();

  await exchange('Q', 'A');
  expect(stream.mock.lastCall?.[0].text).toBe('Q');
  await expect.poll(saved).toEqual(['user: Q', 'assistant: A']);
});

test('An answer that breaks off is saved, and the question asked again has an answer of its own', async () => {
  const { store, emit, cut, exchange, saved } = scriptedBot();
  void store.send('Q');
  await emit(text('Par'));
  await cut();
  await exchange('Q', 'A');
  await expect.poll(saved).toEqual(['user: Q', 'assistant: Par (cut)', 'user: Q', 'assistant: A']);
});

test('An answer keeps its id when it ends, and a steered one begins with another', async () => {
  const { store, emit } = scriptedBot();
  const growingId = () => store.getSnapshot().streaming?.id;
  void store.send('Q');
  await emit(text('one'));
  const first = growingId();
  await store.send('More');
  await emit({ type: 'iteration', iteration: 2 }, text('two'));
  await expect.poll(growingId).not.toBe(first);
  const second = growingId();
  await emit({ type: 'complete', text: 'two' });
  const answers = store.getSnapshot().messages.filter(({ role }) => role === 'assistant');
  expect(answers.map(({ id }) => id)).toEqual([first, second]);
});
