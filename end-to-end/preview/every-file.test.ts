import { expect, test } from 'vitest';
import { openFile } from '../testing/preview-driver';
import { sharedWorkspace } from '../testing/shared-by-file';

const workspace = sharedWorkspace();

const DOWNLOAD_ONLY = /\.(zip|gz|heic|kxpack)$/;

/** Hundreds of files from one template, of which a few stand for all. */
const TICKETS = 'halvet://resources/support-tickets/';

/** Opens every folder of the tree, and returns the URIs of the files that may be read. */
async function listReadableFiles(): Promise<string[]> {
  const { page } = workspace;
  await page.waitForSelector('[role="treeitem"][aria-expanded]');
  await page.waitForFunction(() => {
    const closed = '[role="treeitem"][aria-expanded="false"]:not([aria-disabled]) [data-role="toggle"]';
    const toggles = document.querySelectorAll<HTMLElement>(closed);
    if (document.querySelector('[role="tree"] [aria-busy="true"]')) return false;
    for (const toggle of toggles) toggle.click();
    return toggles.length === 0;
  });
  return page.$$eval('[role="treeitem"][data-kind="file"]:not([aria-disabled])', (rows) =>
    rows.map((row) => row.getAttribute('data-file-tree-row-id') ?? ''),
  );
}

test('every readable file opens, without a console error or a request to another origin', {
  timeout: 300_000,
}, async () => {
  const { page, problems } = workspace;
  const { origin } = new URL(page.url());
  page.on('request', (request) => {
    const url = request.url();
    if (/^(https?|wss?):/.test(url) && new URL(url).origin !== origin) problems.push(`Request to ${url}`);
  });

  const listed = await listReadableFiles();
  const files = [
    ...listed.filter((uri) => !uri.startsWith(TICKETS)),
    ...listed.filter((uri) => uri.startsWith(TICKETS)).slice(0, 3),
  ];
  const extensions = files.map((uri) => uri.split('.').at(-1));
  expect(extensions).toEqual(
    expect.arrayContaining(
      'md ts txt json jsonl html csv xlsx pdf docx pptx patch svg jpg mp3 mp4 zip heic'.split(' '),
    ),
  );

  const faults: string[] = [];
  for (const uri of files) {
    const outcome = await openFile(page, uri);
    const expected = DOWNLOAD_ONLY.test(uri) ? ['unsupported'] : ['ready', 'empty'];
    if (!expected.includes(outcome)) faults.push(`${uri}: ${outcome}`);
    faults.push(...problems.splice(0).map((problem) => `${uri}: ${problem}`));
  }
  expect(faults).toEqual([]);
});
