import { beforeAll, beforeEach, expect, test } from 'vitest';
import { sharedWorkspace } from '../testing/shared-by-file';

const workspace = sharedWorkspace();

const WAIT = { timeout: 20_000 };
const STREAM = '/bot/v1/chat/stream';
const BOT_MODE = '.kx-console__mode[aria-label="HalvetBot"]';
const INPUT = '.kx-halvet-bot [role="textbox"]';
const STOP = '.kx-halvet-bot__submit--stop';
const COMMIT = '.kx-halvet-bot__message-action--pill';
const ERROR_CARD = '.kx-halvet-bot__notice--error';
const QUESTION = '.kx-halvet-bot__user-bubble';
const ANSWER_START = 'answers this best';
const ANSWER_END = 'kx read';
/** After this many events, the answer to "payment callbacks" is partly written. */
const MID_ANSWER = 30;

const click = (selector: string) => workspace.page.locator(selector).click();
const texts = (selector: string) =>
  workspace.page.$$eval(selector, (elements) => elements.map((element) => element.textContent ?? ''));
const shown = async () => (await texts('.kx-halvet-bot__list')).join();
const waitForText = (text: string) => expect.poll(shown, WAIT).toContain(text);
const waitForEnd = () => workspace.page.waitForSelector(STOP, { hidden: true });
const bodies = async (path: string) =>
  (await workspace.control.requests(path)).map(({ body }) => JSON.parse(String(body)));

async function send(text: string) {
  await click(INPUT);
  await workspace.page.keyboard.sendCharacter(text);
  await workspace.page.keyboard.press('Enter');
}

/** Asks a question whose answer falls silent halfway. */
async function beginAnswer() {
  await workspace.control.addFault({ path: STREAM, silentAfter: MID_ANSWER, times: 1 });
  await send('payment callbacks');
  await waitForText(ANSWER_START);
}

async function startNewSession() {
  await click('.kx-halvet-bot__session-actions > .kx-halvet-bot__header-action');
  await workspace.page.waitForSelector(QUESTION, { hidden: true });
}

async function reopenSession(leave = startNewSession) {
  const id = await workspace.page.$eval('.kx-halvet-bot__session-meta code', (code) => code.title);
  await leave();
  await click('.kx-halvet-bot__session-actions .kx-halvet-bot__popover-anchor button');
  await click(`.kx-halvet-bot__history-option::-p-text(${id.slice(0, 8)})`);
  await waitForText(ANSWER_START);
}

async function visitTaskView() {
  const toggle = 'button[aria-pressed][aria-label*="任务"]';
  await click(toggle);
  await workspace.page.waitForSelector(BOT_MODE, { hidden: true });
  await click(toggle);
  await click(BOT_MODE);
}

beforeAll(() => click(BOT_MODE), 60_000);
beforeEach(async () => {
  await startNewSession();
  await workspace.control.reset();
});

test('A finished answer comes back from the history once, and can be committed to memory', async () => {
  await send('payment callbacks');
  await workspace.page.waitForSelector(COMMIT);
  await reopenSession();
  expect(await texts(QUESTION)).toEqual(['payment callbacks']);
  expect((await shown()).split(ANSWER_END)).toHaveLength(2);

  await click(COMMIT);
  await expect.poll(() => texts(COMMIT), WAIT).toEqual(['已抽取长期记忆']);
  await reopenSession();
  await expect.poll(() => texts(COMMIT), WAIT).toEqual(['已抽取长期记忆']);
  expect(workspace.problems).toEqual([]);
});

test('Stop keeps the part received, even when the server hangs', async () => {
  await workspace.control.addFault({ path: '/interrupt', delayMs: 600_000 });
  await beginAnswer();
  await click(STOP);
  await waitForEnd();
  expect(await workspace.control.requests('/interrupt')).toHaveLength(1);
  await reopenSession();
  expect(await bodies('/messages')).toMatchObject([{ role: 'user' }, { interrupted: true }]);
});

test.each([
  ['a new session', startNewSession],
  ['the task view', visitTaskView],
])('Leaving in mid-answer for %s saves the question and the part', async (_, leave) => {
  await beginAnswer();
  await reopenSession(leave);
  expect(await texts(QUESTION)).toEqual(['payment callbacks']);
  expect(await shown()).not.toContain(ANSWER_END);
});

test('A refused second message returns to the input, and an accepted one joins the turn', async () => {
  await beginAnswer();
  await workspace.control.addFault({
    path: '/steer',
    answer: { body: { result: { accepted: false } } },
    times: 1,
  });
  await send('refunds');
  await workspace.page.waitForSelector('::-p-text(HalvetBot 未接受追加输入)');
  await expect.poll(() => texts(INPUT), WAIT).toEqual(['refunds']);
  expect(await texts(QUESTION)).toEqual(['payment callbacks']);

  await click(INPUT);
  await workspace.page.keyboard.press('Enter');
  await expect.poll(() => texts(QUESTION), WAIT).toEqual(['payment callbacks', 'refunds']);
  await click(STOP);
  await waitForEnd();
});

test('A cut stream leaves the part on screen, unsaved, before an error card', async () => {
  await workspace.control.addFault({ path: STREAM, cutAfter: MID_ANSWER });
  await send('payment callbacks');
  await workspace.page.waitForSelector(ERROR_CARD);
  await waitForText(ANSWER_START);
  await expect.poll(() => bodies('/messages'), WAIT).toMatchObject([{ role: 'user' }]);
});

test('A refused message shows the request id and goes along with the next one', async () => {
  await workspace.control.addFault({ path: STREAM, refuse: { status: 500, code: 'INTERNAL' }, times: 1 });
  await send('first question');
  await expect.poll(async () => (await texts(ERROR_CARD)).join(), WAIT).toMatch(/[\da-f]{8}-[\da-f]{4}/);
  await send('second question');
  await workspace.page.waitForSelector(COMMIT);
  const [, second] = await bodies(STREAM);
  expect(second.message).toMatch(/\["first question"\]\n\nCurrent user input:\n\nsecond question$/);
});

test('A quick input replaces another one, but never typed text', async () => {
  await click('.kx-halvet-bot button::-p-text(日报 / 周报)');
  await click('.kx-halvet-bot button::-p-text(Wiki)');
  await expect.poll(() => texts(INPUT), WAIT).toEqual(['我要整理一份Wiki。']);
  await workspace.page.keyboard.sendCharacter('!');
  await click('.kx-halvet-bot button::-p-text(日报 / 周报)');
  expect(await texts(INPUT)).toEqual(['我要整理一份Wiki。!']);
});
