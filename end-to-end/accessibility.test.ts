import { readFile } from 'node:fs/promises';
import type axe from 'axe-core';
import type { Page } from 'puppeteer-core';
import { expect, test } from 'vitest';
import { openCompileTask } from './scheduled-tasks/testing/compile-task-driver';
import { openScheduledTasks } from './scheduled-tasks/testing/open-scheduled-tasks';
import { BOT_MODE, INPUT } from './testing/conversation-driver';
import { openFile } from './testing/preview-driver';
import { sharedWorkspace } from './testing/shared-by-file';

const workspace = sharedWorkspace({ sampleHome: { agents: ['claude-code', 'codex'] } });

const openPage = (name: string, content: string) => async (page: Page) => {
  await page.locator(`[data-nav="${name}"]`).click();
  await page.waitForSelector(content);
};

/** Each step goes on from where the one before it ended. */
const PAGES: [string, (page: Page) => Promise<unknown>][] = [
  ['workspace', (page) => page.waitForSelector('.kx-file-browser [role="treeitem"]')],
  ['open file', (page) => openFile(page, 'halvet://resources/wiki/gate-readers.md')],
  [
    'bot',
    async (page) => {
      await page.locator(BOT_MODE).click();
      await page.waitForSelector(INPUT);
    },
  ],
  ['Activity', openPage('activity', '.kx-lanes')],
  ['Agents', openPage('agents', '.kx-asset-row')],
  ['Settings', openPage('settings', '.kx-settings__heading h1')],
  [
    'compile list',
    async (page) => {
      await page.locator('[data-nav="workspace"]').click();
      await openScheduledTasks(page, 'compile');
      await page.waitForSelector('.kx-compile-list .ant-table-row');
    },
  ],
  ['open drawer', (page) => openCompileTask(page, 'Skerryway wiki')],
];

// Names don't depend on the theme, and contrast doesn't on the language.
test.each([
  ['zh-CN', 'light'],
  ['en-US', 'dark'],
] as const)('no page breaks a rule of axe-core in %s, %s', async (language, theme) => {
  const { page, call } = workspace;
  await call('preferences.update', { language, theme });
  await page.reload();
  await page.evaluate(await readFile('node_modules/axe-core/axe.min.js', 'utf8'));
  const findings: string[] = [];
  for (const [name, open] of PAGES) {
    await open(page);
    await page.waitForFunction(isStill);
    for (const finding of await page.evaluate(brokenRules)) findings.push(`${name}: ${finding}`);
  }
  expect(findings).toEqual([]);
});

/** Runs in the page. A button that loads, and what is fading in, are paler than their colours. */
function isStill(): boolean {
  const moving = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations !== Infinity);
  return moving.length === 0 && !document.querySelector('.ant-btn-loading');
}

/** Runs in the page. */
async function brokenRules(): Promise<string[]> {
  const { run } = (window as unknown as { axe: typeof axe }).axe;
  const { violations } = await run(document, { resultTypes: ['violations'] });
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}
