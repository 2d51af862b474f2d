import { readFile } from 'node:fs/promises';
import type axe from 'axe-core';
import type { Page } from 'puppeteer-core';
import { expect, test } from 'vitest';
import { importDriver } from './import/testing/import-driver';
import { openCompileTask } from './scheduled-tasks/testing/compile-task-driver';
import { openScheduledTasks } from './scheduled-tasks/testing/open-scheduled-tasks';
import { BOT_MODE, HISTORY, INPUT } from './testing/conversation-driver';
import { openFile } from './testing/preview-driver';
import { sharedWorkspace } from './testing/shared-by-file';

const workspace = sharedWorkspace({ sampleHome: { agents: ['claude-code', 'codex'] } });

const openPage = (name: string, content: string) => async (page: Page) => {
  await page.locator(`[data-nav="${name}"]`).click();
  await page.waitForSelector(content);
};

const SLIDES = 'halvet://resources/handbook/Skerryway 介绍.pptx';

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
  [
    'session history of the bot',
    async (page) => {
      await page.locator(HISTORY).click();
      await page.waitForSelector('.kx-halvet-bot__history-option');
    },
  ],
  [
    'slides',
    async (page) => {
      await openFile(page, SLIDES);
      await page.waitForSelector('[data-file-viewer-pptx] img[alt]');
    },
  ],
  [
    'directory picker',
    async (page) => {
      const imports = importDriver(page);
      await imports.open('local');
      await page.locator('.kx-target-button').click();
      await page.waitForSelector('.kx-directory-tree [role="treeitem"]');
    },
  ],
  [
    'Activity',
    async (page) => {
      await importDriver(page).close();
      await openPage('activity', '.kx-lanes')(page);
    },
  ],
  ['Agents', openPage('agents', '.kx-asset-row')],
  [
    'batch',
    async (page) => {
      await page.locator('.kx-asset-row [type="checkbox"]').click();
      await page.locator('.kx-action-strip__end .ant-btn-primary').click();
      await page.waitForSelector('[data-batch-status="completed"]');
    },
  ],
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
  const { configure, run } = (window as unknown as { axe: typeof axe }).axe;
  // Menus are in the top layer, outside of all landmarks.
  const regionMatcher = 'dialog, [role=dialog], [role=alertdialog], svg, [popover]';
  configure({ checks: [{ id: 'region', options: { regionMatcher } }] });
  const { violations } = await run(document, { resultTypes: ['violations'] });
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}
