import { appendFile } from 'node:fs/promises';
import { join } from 'node:path';
import { writeWithFolders } from '@testing/write-with-folders';
import { expect } from 'vitest';
import { AGENTS } from '../sample-server/home/agents';
import { writeSampleHome } from '../sample-server/home/sample-home';
import { applicationTest as test } from './testing/application-test';

test('the sessions of every agent are listed and opened', async ({ folder, start }) => {
  // The other agents use databases, which not every installation can read.
  const agents = AGENTS.filter(({ log }) => log).map(({ id }) => id);
  await writeSampleHome(join(folder, 'home'), { agents });
  const { call } = await start();
  const { items, countsByAgent } = await call('activity.list-page', {});
  expect(Object.keys(countsByAgent).sort()).toEqual(agents.sort());
  const details = await Promise.all(items.map(({ id }) => call('activity.detail', { sessionId: id })));
  expect(details.map((detail) => detail?.summary.title)).toEqual(items.map(({ title }) => title));
});

test('what is being read stays in place while a long session grows, and its first turn can be found', async ({
  folder,
  start,
}) => {
  const path = join(folder, 'home/.claude/projects/lock/long.jsonl');
  await writeWithFolders(path, turnsOf(1, 60));
  const { page, call } = await start();
  await call('preferences.update', { onboardingCompleted: true });
  await page.reload();
  await page.locator('[data-nav="activity"]').click();
  await page.waitForSelector('.kx-turn ::-p-text(Question 1.)');

  const readQuestion = (scroll: boolean) =>
    page.evaluate(async (scroll) => {
      const turns = [...document.querySelectorAll('.kx-turn')];
      const turn = turns.find(({ textContent }) => textContent!.includes('Question 30.'))!;
      if (scroll) turn.scrollIntoView();
      // Turns get their real heights when they come near the viewport.
      await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));
      return Math.round(turn.getBoundingClientRect().top);
    }, scroll);
  await readQuestion(true);
  await page.waitForFunction(() => document.querySelector('.kx-lanes')!.scrollTop > 1000);
  const top = await readQuestion(false);
  await appendFile(path, turnsOf(61, 63));
  await page.locator('::-p-text(刷新)').click();
  await page.waitForSelector('.kx-turn ::-p-text(Question 63.)');
  expect(await readQuestion(false)).toBe(top);

  const foundIn = await page.evaluate(
    "find('Answer 1.') && getSelection().anchorNode.parentElement.closest('.kx-turn').textContent",
  );
  expect(foundIn).toContain('Question 1.');
});

function turnsOf(first: number, last: number): string {
  const rows: object[] = [];
  for (let turn = first; turn <= last; turn++) {
    const timestamp = new Date(Date.UTC(2026, 0, 1, 0, turn)).toISOString();
    rows.push(
      { type: 'user', timestamp, message: { role: 'user', content: `Question ${turn}.` } },
      {
        type: 'assistant',
        timestamp,
        message: { role: 'assistant', content: `Answer ${turn}. ${'word '.repeat(10 * (turn % 7))}` },
      },
    );
  }
  return rows.map((row) => `${JSON.stringify(row)}\n`).join('');
}
