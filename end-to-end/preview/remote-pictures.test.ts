/*
 * Checks when a preview fetches pictures from another host. A loopback server plays that host and
 * records the requests it receives, while the same Markdown is stored under several folders. In
 * the wiki, in a memory and in a folder's summary the picture waits for a click; in the handbook
 * it loads by itself. The record is shared, so it is emptied before each test.
 */
import { startLoopbackServer } from '@testing/loopback-server';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { openFile, revealRow, SHOWN_LAYER, treeRow } from '../testing/preview-driver';
import { sharedWorkspace } from '../testing/shared-by-file';

const stranger = await startLoopbackServer(() => '');
const PICTURE = `![chart](${stranger.origin}/chart.png?q=the+price+is+41000)`;
const DIAGRAM = `\`\`\`mermaid\nflowchart LR\n  a@{ img: "${stranger.origin}/gate.png", label: "Gate" }\n\`\`\``;
const FOLDER = 'halvet://resources/harbour-photos';
const BUTTON = `${SHOWN_LAYER} .drux-agentic-markdown__image-button`;

const workspace = sharedWorkspace({
  server: {
    content: [
      { uri: 'halvet://resources/wiki/tariffs.md', content: `${PICTURE}\n\n${DIAGRAM}` },
      { uri: 'halvet://user/lin.yue/memories/preferences/tariffs.md', content: PICTURE },
      { uri: 'halvet://resources/handbook/tariffs.md', content: `${PICTURE}\n\n${DIAGRAM}` },
    ],
  },
});

/**
 * Drops the query, so that `/chart.png?q=…` counts as `/chart.png`, and sorts, because two
 * pictures may arrive in either order.
 */
const requested = () => stranger.received.map(({ url }) => url.replace(/\?.*/, '')).sort();

beforeEach(() => void stranger.received.splice(0));
afterAll(() => stranger.close());

test.each([
  ['a wiki page', 'halvet://resources/wiki/tariffs.md'],
  ['a memory', 'halvet://user/lin.yue/memories/preferences/tariffs.md'],
])('the picture in %s, which a model wrote, loads only on a click', async (_, uri) => {
  const { page } = workspace;
  await openFile(page, uri);
  await page.waitForSelector(BUTTON);
  // An empty record proves something only after the page had time to send a request.
  await page.waitForNetworkIdle({ idleTime: 500 });
  expect(requested()).toEqual([]);
  await page.locator(BUTTON).click();
  await expect.poll(requested).toEqual(['/chart.png']);
});

test("so does the picture in a folder's summary", async () => {
  const { page, control } = workspace;
  await control.addFault({ path: '/content/abstract', answer: { body: { status: 'ok', result: PICTURE } } });
  await revealRow(page, FOLDER);
  await page.locator(treeRow(FOLDER)).click();
  await page.waitForSelector(BUTTON);
  await page.waitForNetworkIdle({ idleTime: 500 });
  expect(requested()).toEqual([]);
  await control.reset();
});

test('the pictures of a file that somebody wrote load by themselves', async () => {
  await openFile(workspace.page, 'halvet://resources/handbook/tariffs.md');
  // The second path comes from the Mermaid diagram, whose node has a picture too.
  await expect.poll(requested, { timeout: 10_000 }).toEqual(['/chart.png', '/gate.png']);
});
