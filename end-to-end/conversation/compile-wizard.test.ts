/*
 * Checks the chat cards that collect the settings of a wiki compile, above all that a confirmation
 * is neither lost nor carried out twice. The tests share one workspace, and `beforeEach` gives
 * them a new session and a reset server control. Most of them send a message that brings up the
 * confirmation card, disturb a request with a fault, and then compare the card, the messages that
 * were sent and the session stored on the server. `openTargetCard` takes a shorter way and stores
 * a prepared session instead of asking the bot.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { MAIN_USER } from '../../sample-server/start-accounts';
import { BOT_MODE, CARD, conversationDriver, INPUT, STREAM, WAIT } from '../testing/conversation-driver';
import { treeRow } from '../testing/preview-driver';
import { sharedWorkspace } from '../testing/shared-by-file';

const workspace = sharedWorkspace();
const { click, clickInDialog, texts, send, sessionId, startNewSession, openSession } =
  conversationDriver(workspace);

const HOME = `halvet://user/${MAIN_USER}`;

const CONFIRMATION = '确认生成 Wiki 的全部信息';
const CLOSE = `${CARD} [aria-label="取消"]`;
/**
 * The submit button carries `aria-busy` while a submission is under way, so this matches a card
 * that can be used again.
 */
const READY = `${CARD} [type="submit"]:not([aria-busy])`;
const SUMMARY = '.kx-halvet-bot__answer-summary';

const press = (name: string) => click(`${CARD} button::-p-text(${name})`);
const waitForCard = (title: string) => workspace.page.waitForSelector(`${CARD} h3::-p-text(${title})`);
/**
 * Reads what arrived at the server, so a message counts even if its reply failed.
 */
const sentMessages = async () =>
  (await workspace.control.requests(STREAM)).map(({ body }) => JSON.parse(String(body)).message);

/** Stores a session in which the sources are answered and the bot suggests a target, and opens it. */
async function openTargetCard(source: string, target: string) {
  // The chosen source goes into a user message, because the target is checked against it later.
  const answers = [{ card_type: 'compile_source', value: [source] }];
  const response = { type: 'request_user_input_response', schema_version: '1.0', tool_call_id: 'a', answers };
  // This card belongs to call `b`, while the stored answer is for call `a`, so the page finds it
  // still open.
  const cards = [{ card_type: 'compile_target', title: 'Target', payload: { suggested_value: target } }];
  const tool_output = JSON.stringify({ schema_version: '1.0', cards });
  const messages = [
    { role: 'user', content: JSON.stringify(response) },
    {
      role: 'assistant',
      parts: [{ type: 'tool', tool_id: 'b', tool_name: 'request_user_input', tool_output }],
    },
  ];
  const { session_id } = await workspace.api.result('POST', '/api/v1/sessions', {});
  await workspace.api.result('POST', `/api/v1/sessions/${session_id}/messages/batch`, { messages });
  await openSession(session_id);
  await waitForCard('输出目录');
}

/** A page that is still saving would ask before it reloads. */
const waitForMessages = (id: string, message_count: number) =>
  expect
    .poll(() => workspace.api.result('GET', `/api/v1/sessions/${id}`), WAIT)
    .toMatchObject({ message_count });

async function reopenAfterReload(id: string) {
  await workspace.page.reload();
  // The bot panel is opened again after the reload, before a session is picked in it.
  await click(BOT_MODE);
  await openSession(id);
}

beforeAll(() => click(BOT_MODE), 60_000);
beforeEach(async () => {
  await startNewSession();
  await workspace.control.reset();
  // An earlier test may have created the task that the bot suggests.
  const body = { status: 'ok', result: { configs: [] } };
  // Comes after the reset, which would remove it. An empty list makes the page believe that no
  // task exists, so the suggested name raises no conflict.
  await workspace.control.addFault({ path: '/compile/configs', answer: { body } });
});

test('The cards come back after a reload, and their answers become a wiki in the tree', async () => {
  const { page } = workspace;
  await send('我要整理一份Wiki。');
  await page.waitForSelector(`${CARD} h3:focus`);
  const id = await sessionId();
  // The two messages are the request and the reply with the cards. Once both are stored, the
  // reload meets no unsaved work.
  await waitForMessages(id, 2);
  await reopenAfterReload(id);
  await waitForCard(CONFIRMATION);

  await press('自定义');
  await waitForCard('选择生成 Wiki 的源目录');
  // The chosen source covers most of the selector.
  await workspace.page.$eval(`${CARD} [aria-label="请选择目录"]`, (selector) =>
    (selector as HTMLElement).click(),
  );
  await clickInDialog(treeRow('halvet://resources/design-notes'));
  await clickInDialog('button:enabled::-p-text(确定)');
  await page.waitForSelector('[role="dialog"]', { hidden: true });
  // Waiting for the next title before the next press keeps two presses from hitting the same card.
  for (const next of [
    '确认任务名称',
    'Wiki 保存目录位置',
    '选择编译 Wiki 的 Skill',
    '填写补充要求',
    '更新的频次',
  ]) {
    await press('下一步');
    await waitForCard(next);
  }
  await press('提交');
  await page.waitForSelector(`${INPUT}:focus`);

  const target = `${HOME}/compile/team_wiki`;
  // Skips the first message, the request that brought up the cards.
  const [, response] = await sentMessages();
  const answer = (type: string, title: string, value: unknown) => ({
    card_type: `compile_${type}`,
    title,
    value,
  });
  // Compares the serialized text, so the order of the keys counts as well. The call id is new in
  // each run and is therefore copied from the response. The first source is the suggested one, and
  // the second was added in the dialog above.
  expect(response).toBe(
    JSON.stringify({
      type: 'request_user_input_response',
      schema_version: '1.0',
      tool_call_id: /native-tool-[\w-]+/.exec(response)?.[0],
      answers: [
        answer('source', '数据源目录', ['halvet://resources/console-web', 'halvet://resources/design-notes']),
        answer('name', '任务名称', 'team_wiki'),
        answer('target', '输出目录', target),
        answer('skill', '编译技能', 'halvet://system/compile/example-skills/llm-wiki/SKILL.md'),
        answer('instruction', '补充要求', ''),
        answer('schedule', '更新频次', { frequency: 'daily', time: '09:00', timezone: 'Asia/Shanghai' }),
      ],
    }),
  );
  // The page must have looked up the target directory on the server.
  const checks = await workspace.control.requests('/fs/stat');
  expect(checks.map(({ query }) => query.uri)).toContain(target);
  expect(await texts('.kx-halvet-bot__answer-summary dd')).toContain('每日 09:00');

  await page.waitForSelector('.kx-task-notice-card::-p-text(知识编译成功)');
  // The stop button disappears when the reply has ended, so the link is clicked in a finished
  // answer.
  await page.waitForSelector('.kx-halvet-bot__submit--stop', { hidden: true });
  await click(`.kx-halvet-bot__text--markdown a[href="${target}"]`);
  await page.waitForSelector(`${treeRow(target)}[aria-selected="true"]`);
  expect(await workspace.api.result('GET', `/api/v1/fs/ls?uri=${target}`)).not.toEqual([]);
  expect(workspace.problems).toEqual([]);
});

// The reply fails in three ways: at once, partway through, and by staying silent. In each case the
// server stores no answer, so the card has to become usable again.
test.each([
  ['refused', { refuse: { status: 500, code: 'INTERNAL' } }],
  ['cut off while the bot is thinking', { cutAfter: 3 }],
  ['stopped while the server is silent', { silentAfter: 0 }],
])('A confirmation that is %s comes back after a reload, and is carried out once', async (_, fault) => {
  const { page, control } = workspace;
  await send('我要整理一份Wiki。');
  await waitForCard(CONFIRMATION);
  const id = await sessionId();
  // Applies to one request, so the second confirmation gets through.
  await control.addFault({ path: STREAM, ...fault, times: 1 });
  await press('确认并提交');
  // One request is the opening message, the other the confirmation that failed.
  await expect.poll(sentMessages, WAIT).toHaveLength(2);
  // A silent stream does not end by itself, so here the user has to stop it.
  if ('silentAfter' in fault) await click(CLOSE);
  await page.waitForSelector(READY);
  expect(await texts(SUMMARY)).toEqual([]);
  // Still two stored messages: the confirmation is not among them.
  await waitForMessages(id, 2);

  await reopenAfterReload(id);
  await waitForCard(CONFIRMATION);
  await press('确认并提交');
  await page.waitForSelector(CARD, { hidden: true });
  await page.waitForSelector('.kx-halvet-bot__submit--stop', { hidden: true });
  // Leaving the session and coming back shows it as it was stored, where exactly one summary must
  // appear.
  await startNewSession();
  await openSession(id);
  await page.waitForSelector(SUMMARY);
  expect(await texts(SUMMARY)).toHaveLength(1);
  expect(await page.$(CARD)).toBeNull();
});

test('A confirmation whose reply is lost after the compile has started is not sent again', async () => {
  const { page, api, control } = workspace;
  const compiles = () => api.result('GET', '/api/v1/tasks?task_type=compile');
  // The workspace is shared, so compiles of other tests may be in the list; the check at the end
  // expects one more than this.
  const earlier = await compiles();
  await send('我要整理一份Wiki。');
  await waitForCard(CONFIRMATION);
  // The next event is the tool call, whose work has begun by then.
  await control.addFault({ path: STREAM, cutAfter: 5, times: 1 });
  await press('确认并提交');
  await page.waitForSelector('::-p-text(已发送，但没有收到回复)');
  // The page has to tell the server to stop the run whose reply it lost, and must do so once.
  await expect.poll(() => control.requests('/interrupt'), WAIT).toHaveLength(1);
  // The second press closes the card without sending. The message count stays at 2, and one
  // compile has been added.
  await press('确认并提交');
  await page.waitForSelector(CARD, { hidden: true });
  expect(await sentMessages()).toHaveLength(2);
  expect(await compiles()).toHaveLength(earlier.length + 1);
});

test('The close button stops a check that gets no answer, and nothing is sent', async () => {
  const { page, control } = workspace;
  await send('我要整理一份Wiki。');
  await waitForCard(CONFIRMATION);
  await control.addFault({ path: '/fs/stat', silentAfter: 0 });
  await press('确认并提交');
  // The close button is pressed only when the check is known to be running; otherwise the click
  // would not test the interruption.
  await page.waitForSelector(`${CARD} [type="submit"][aria-busy]`);
  await click(CLOSE);
  await page.waitForSelector(READY);
  await waitForCard(CONFIRMATION);
  // The one message is the request that brought up the card.
  expect(await sentMessages()).toHaveLength(1);
});

test('A reload in the middle of the reply does not offer the answers again', async () => {
  await send('我要整理一份Wiki。');
  await waitForCard(CONFIRMATION);
  const id = await sessionId();
  await workspace.control.addFault({ path: STREAM, silentAfter: 8, times: 1 });
  await press('确认并提交');
  await workspace.page.waitForSelector(CARD, { hidden: true });
  // The third message is the confirmation, which the server stored although its reply never
  // finished. After the reload it must count as answered.
  await waitForMessages(id, 3);
  // The browser asks while a request is under way.
  workspace.page.once('dialog', (dialog) => dialog.accept());
  await reopenAfterReload(id);
  await workspace.page.waitForSelector(SUMMARY);
  expect(await workspace.page.$(CARD)).toBeNull();
});

// The last two rows write the same home directory in two ways, once with the user's name and once
// as `~`. A target inside its source has to be recognized in either direction.
test.each([
  ['halvet://resources/design-notes', 'halvet://resources/contracts/wiki', '此目录不可写'],
  ['halvet://resources/design-notes', 'halvet://resources/design-notes/wiki', '保存目录在源目录'],
  [`${HOME}/resources`, 'halvet://~/resources/wiki', '源目录'],
  ['halvet://~/resources', `${HOME}/resources/wiki`, '源目录'],
])('With the source %s, the target %s is refused with the reason', async (source, target, reason) => {
  await openTargetCard(source, target);
  // Unlike `submit()`, this fires the submit event and so runs the form's own checks.
  await workspace.page.$eval(`${CARD} form`, (form) => form.requestSubmit());
  await workspace.page.waitForSelector(`${CARD} ::-p-text(${reason})`);
  // Not even an opening message is expected, since the session was stored through the API.
  expect(await sentMessages()).toEqual([]);
});

test('A second wiki leaves the first one alone', async () => {
  const { page, api, control } = workspace;
  // Removes the fault from `beforeEach`, because this test needs the page to see the existing
  // task.
  await control.reset();
  const first = {
    compile_name: 'team_wiki',
    from: ['halvet://resources/design-notes'],
    to: `${HOME}/compile/team_wiki`,
    skill: 'halvet://system/compile/example-skills/llm-wiki/SKILL.md',
    instruction: 'Only the ferries',
  };
  await api.result('POST', '/api/v1/compile/config/update', first);
  await send('我要整理一份Wiki。');
  await waitForCard(CONFIRMATION);
  await press('确认并提交');
  await waitForCard('任务 team_wiki 已存在');
  // The conflict is found before anything is sent, so the opening message is still the only one.
  expect(await sentMessages()).toHaveLength(1);
  await click(`${CARD} label::-p-text(另建 team_wiki-2)`);
  await press('提交');
  await page.waitForSelector(CARD, { hidden: true });

  const config = (name: string) => api.result('GET', `/api/v1/compile/config?compile_name=${name}`);
  // The suffix has to reach the directory too: `team_wiki-2` writes to `compile/team_wiki-2`.
  // Polling is needed because the task is created after the card has closed.
  await expect.poll(() => config('team_wiki-2'), WAIT).toMatchObject({ to: `${first.to}-2` });
  expect(await config('team_wiki')).toMatchObject(first);
});
