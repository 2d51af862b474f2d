import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { temporaryFolder } from '@testing/temporary-folder';
import puppeteer from 'puppeteer-core';
import { expect, test, vi } from 'vitest';
import { NPM } from './command.js';

// Without a build, the command makes one first.
const LIMIT = { timeout: 180_000 };

test('npm run demo shows the sample data, and leaves nothing behind after Ctrl+C', LIMIT, async () => {
  const folder = temporaryFolder();
  const [program = '', ...args] = [...NPM, 'run', 'demo'];
  const demo = spawn(program, args, {
    detached: true,
    env: {
      ...process.env,
      HOME: folder,
      TMPDIR: folder,
      KX_DESKTOP_HEADLESS: '1',
      KX_DESKTOP_DEVTOOLS_PORT: '0',
      npm_config_update_notifier: 'false',
    },
  });
  let output = '';
  for (const stream of [demo.stdout, demo.stderr]) stream.on('data', (piece) => (output += piece));
  const ended = once(demo, 'close');
  const endedEarly = ended.then(() => Promise.reject(new Error(`The demo ended at once:\n${output}`)));
  try {
    await Promise.race([showsSampleData(folder), endedEarly]);
  } finally {
    // The terminal sends Ctrl+C to the whole group.
    if (demo.exitCode === null) process.kill(-demo.pid!, 'SIGINT');
    await ended;
  }
  expect(await foldersOfDemo(folder)).toEqual([]);
});

/** Waits until the window shows the server's tree and, on the Activity page, a turn of a session. */
async function showsSampleData(folder: string): Promise<void> {
  const port = await vi.waitFor(async () => {
    const [name = ''] = await foldersOfDemo(folder);
    return Number.parseInt(await readFile(join(folder, name, 'data/browser/DevToolsActivePort'), 'utf8'), 10);
  }, LIMIT);
  const browser = await puppeteer.connect({ browserURL: `http://127.0.0.1:${port}`, defaultViewport: null });
  const window = await browser.waitForTarget((target) => target.type() === 'page');
  const page = (await window.page())!;
  await page.waitForSelector('[data-file-tree-row-id="halvet://resources"]');
  await page.locator('[data-nav="activity"]').click();
  await page.waitForSelector('.kx-turn');
  await browser.disconnect();
}

const foldersOfDemo = async (folder: string) =>
  (await readdir(folder)).filter((name) => name.startsWith('quorindale-'));
