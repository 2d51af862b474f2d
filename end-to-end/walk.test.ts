import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { MAIN_USER } from '../sample-server/start-accounts';
import { RECORD, submitCommand } from './console/testing/console-driver';
import { browserPage } from './file-browser/testing/browser-page';
import { importDriver } from './import/testing/import-driver';
import { DRAWER, openCompileTask } from './scheduled-tasks/testing/compile-task-driver';
import { openScheduledTasks } from './scheduled-tasks/testing/open-scheduled-tasks';
import { BOT_MODE, CARD, COMMIT, conversationDriver, WAIT } from './testing/conversation-driver';
import { SHOWN_LAYER, treeRow } from './testing/preview-driver';
import { sharedWorkspace } from './testing/shared-by-file';

// One walk through the whole product. Each test goes on from where the one before it ended.
const workspace = sharedWorkspace({ sampleHome: { agents: ['claude-code'] } });
const browser = browserPage(workspace);
const { click, send, texts } = conversationDriver(workspace);

// The file goes into a wiki, because only wiki pages and experiences have a version history.
const FILE = 'halvet://resources/wiki/slack-water.md';
const OTHER_FILE = 'halvet://resources/wiki/gate-readers.md';
const NEW_WIKI = `halvet://user/${MAIN_USER}/compile/team_wiki`;

const waitFor = (selector: string) => workspace.page.waitForSelector(selector);
const waitForSelected = (uri: string) => waitFor(`${treeRow(uri)}[aria-selected="true"]`);

async function waitForFile(text: string): Promise<void> {
  await waitForSelected(FILE);
  await waitFor(`${SHOWN_LAYER} ::-p-text(${text})`);
}

afterEach(() => expect(workspace.problems).toEqual([]));

test('an imported file opens in the file browser', async () => {
  const imports = importDriver(workspace.page);
  const path = join(workspace.home, 'slack-water.md');
  await writeFile(path, '# Slack water\n\nThe current stops at 06:10.');
  await imports.open('local');
  await imports.drop([path]);
  await imports.chooseTarget('wiki');
  await imports.click('开始导入');
  await imports.waitForClose();
  await waitForFile('The current stops at 06:10.');
});

test('the search finds it', async () => {
  const { keyboard } = workspace.page;
  await browser.open(OTHER_FILE);
  await browser.openSearch();
  await keyboard.sendCharacter('slack-water');
  await waitFor('.kx-file-browser-search__result[aria-selected="true"] ::-p-text(slack-water)');
  await keyboard.press('Enter');
  await workspace.page.waitForSelector('.kx-file-browser-search', { hidden: true });
  await waitForFile('The current stops at 06:10.');
});

test('an edit becomes a version, beside the imported one', async () => {
  await browser.press('编辑');
  await browser.type(' Moor at the north pier.');
  await browser.save();
  await browser.runAction('查看历史版本');
  await waitFor('.kx-file-history__content ::-p-text(Moor at the north pier.)');

  await click('.kx-file-history__commit:nth-of-type(2)');
  const shownVersion = async () => (await texts('.kx-file-history__content')).join();
  await expect.poll(shownVersion, WAIT).toMatch(/The current stops at 06:10\.(?! Moor)/);
  await browser.closeDialog('.kx-file-history');
});

test("the console's search finds the edited text, and its link opens the file", async () => {
  await browser.open(OTHER_FILE);
  await submitCommand(workspace.page, 'kx grep "Moor at" -u halvet://resources');
  await click(`${RECORD} a ::-p-text(slack-water.md)`);
  await waitForFile('Moor at the north pier.');
});

test("a link in the bot's answer opens it", async () => {
  await browser.open(OTHER_FILE);
  await click(BOT_MODE);
  await send('slack water');
  // The button appears once the answer is complete, and its links no longer move.
  await waitFor(COMMIT);
  await click(`.kx-halvet-bot__text--markdown a[href="${FILE}"]`);
  await waitForFile('Moor at the north pier.');
});

test('the wizard compiles a wiki, whose notice leads to it', async () => {
  await send('我要整理一份Wiki。');
  await click(`${CARD} button::-p-text(确认并提交)`);
  await click('.kx-task-notice-card button::-p-text(查看结果)');
  await waitForSelected(NEW_WIKI);
});

test('the task center lists the import and the compilation, and leads back to the file', async () => {
  await click('[data-action="workspace-task-management"]');
  await expect
    .poll(async () => (await texts('.kx-task-table .ant-table-row')).slice(0, 3), WAIT)
    .toEqual(
      expect.arrayContaining([
        expect.stringMatching(/team_wiki.*已完成/),
        expect.stringMatching(/slack-water\.md.*已完成/),
      ]),
    );
  await click(`.kx-task-table a[href="${FILE}"]`);
  await waitForFile('Moor at the north pier.');
});

test("the scheduled-task page shows the wiki's first run, and leads to its output", async () => {
  await openScheduledTasks(workspace.page, 'compile');
  await openCompileTask(workspace.page, 'team_wiki');
  await waitFor(`${DRAWER} .ant-table-row ::-p-text(初始化创建)`);
  await click(`${DRAWER} button::-p-text(查看产物)`);
  await waitForSelected(NEW_WIKI);
});

test('a session is committed, and the Activity page leads to its directory on the server', async () => {
  const { control } = workspace;
  await control.reset();
  await click('[data-nav="agents"]');
  await click('.kx-asset-row:first-child .kx-session-row__action ::-p-text(立即同步)');
  await click('.kx-asset-row:first-child .kx-session-row__action ::-p-text(去动态查看)');
  const commits = await control.requests('/commit');
  expect(commits).toHaveLength(1);

  const sessionId = commits[0]!.path.split('/').at(-2);
  await browser.press('KX Session 目录');
  await waitForSelected(`halvet://user/${MAIN_USER}/sessions/${sessionId}`);
});
