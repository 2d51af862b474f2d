import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterEach, expect, test } from 'vitest';
import { startSampleServer } from '../../sample-server/start';
import { sharedWorkspace } from '../testing/shared-by-file';
import { storedTexts } from '../testing/stored-texts';

const workspace = sharedWorkspace();

const PANEL = '.kx-connect-agent__panel';
const CATALOG = 'agent-connect.v1.json';
const FOR_ALL_ORIGINS = { 'access-control-allow-origin': '*' };
const PUBLISHED = '与任何支持 MCP';
const BUILT_IN = '与任意支持 MCP';

const click = (selector: string) => workspace.page.locator(selector).click();
const shows = (text: string) => workspace.page.waitForSelector(`::-p-text(${text})`);

async function openGuides() {
  await click('[data-onboarding="connect-agent"]');
  // A click while the drawer slides in can miss its target.
  await workspace.page.waitForSelector(
    '.ant-drawer-content-wrapper:not([class*="motion"]) .kx-connect-agent',
  );
  await click('.kx-connect-agent__tabs ::-p-text(开发自己的 Agent)');
}

/** A reload also empties the catalog store. */
async function reloadAndOpenGuides() {
  await workspace.page.reload();
  await openGuides();
}

/** Returns what the copy buttons of the open guide's code blocks copy. */
async function copyCodeBlocks(): Promise<string[]> {
  const { page } = workspace;
  await page.evaluate(() => {
    const copied: string[] = [];
    Object.assign(window, { copied });
    navigator.clipboard.writeText = async (text) => void copied.push(text);
  });
  const buttons = await page.$$('.kx-agent-connect__code-copy');
  const copied = () => page.evaluate((): string[] => Reflect.get(window, 'copied'));
  for (const [index, button] of buttons.entries()) {
    await button.click();
    await expect.poll(copied).toHaveLength(index + 1);
  }
  return copied();
}

afterEach(() => workspace.control.reset());

test("the server accepts the address and header of the MCP guide's copied JSON", async () => {
  await openGuides();
  await shows(PUBLISHED);
  const { url, headers } = JSON.parse((await copyCodeBlocks())[0]!).mcpServers['kx-mcp-server'];
  const response = await fetch(url, {
    method: 'POST',
    headers: { ...headers, 'content-type': 'application/json' },
    body: JSON.stringify({ jsonrpc: '2.0', id: 1, method: 'tools/call', params: { name: 'health' } }),
  });
  expect(await response.json()).toMatchObject({ result: { content: [{ text: 'ok' }] } });
  expect(await workspace.page.$('.kx-agent-connect__header').then((header) => header?.isVisible())).toBe(
    false,
  );
  expect(workspace.problems).toEqual([]);
});

test("the API guide's Python adds a file and a memory once its blanks are filled in", async () => {
  const blanks: Record<string, string> = {
    'your file': join(import.meta.dirname, '../README.md'),
    'target URI': 'halvet://resources/by-python.md',
    'why you add it': 'A test',
    'what to remember': 'I prefer the first ferry.',
  };
  await reloadAndOpenGuides();
  await click('::-p-text(API 接入)');
  await shows('temp_upload');
  const code = (await copyCodeBlocks()).join('\n');
  const program = code.replace(/\[TODO\] ([^"]+)/g, (_, blank: string) => blanks[blank]!);
  const { stdout } = await promisify(execFile)('/usr/bin/python3', ['-c', program]);
  expect(
    stdout
      .trim()
      .split('\n')
      .map((line) => line.includes("'status': 'ok'")),
  ).toEqual([true, true, true]);
  const read = (uri: string) => workspace.api.result('GET', `/api/v1/content/read?uri=${uri}`);
  await expect.poll(() => read(blanks['target URI']!)).toContain('end-to-end');
});

test('another guide opens at its top', async () => {
  await reloadAndOpenGuides();
  await click('::-p-text(API 接入)');
  await shows('temp_upload');
  await workspace.page.$eval(PANEL, (panel) => panel.scrollTo({ top: 900 }));
  await click('::-p-text(SDK 接入)');
  await shows('quorindale-sdk');
  expect(await workspace.page.$eval(PANEL, (panel) => panel.scrollTop)).toBe(0);
});

test("the machine switcher's list opens above the dialog, and opening the settings from it closes the dialog", async () => {
  await reloadAndOpenGuides();
  await click('.kx-connect-agent .kx-machine-switcher__trigger');
  await click('.kx-machines__foot button');
  await workspace.page.waitForSelector(PANEL, { hidden: true });
});

test.each([
  ['is off', { cutAfter: 0 }],
  ['hangs', { delayMs: 60_000 }],
])('the built-in guides show when the documentation site %s', async (_, fault) => {
  await workspace.control.addFault({ path: CATALOG, ...fault });
  await reloadAndOpenGuides();
  await shows(BUILT_IN);
});

test('an error of the documentation site shows, and its retry works', async () => {
  await workspace.control.addFault({
    path: CATALOG,
    times: 1,
    answer: { status: 500, headers: FOR_ALL_ORIGINS, body: 'Down' },
  });
  await reloadAndOpenGuides();
  await click('.kx-agent-connect__load-error ::-p-text(重试)');
  await shows(PUBLISHED);
});

test('a hostile catalog runs nothing and loads nothing', async () => {
  const { page, control, server } = workspace;
  const site = server.services.documentation;
  const catalog = await (await fetch(`${site}/agents/zh/${CATALOG}`)).json();
  catalog.custom[0].markdown = [
    `<script>window.hacked = true</script><iframe src="${site}/bait"></iframe>`,
    `<link rel="stylesheet" href="${site}/bait"><style>@import "${site}/bait"</style>`,
    `<img src="${site}/bait" onerror="window.hacked = true"> ![picture](${site}/bait)`,
    `<p onclick="window.hacked = true" style="background: url(${site}/bait)">Paragraph</p>`,
    '[Link](javascript:window.hacked=true) {{QUORINDALE_API_KEY}}',
  ].join('\n\n');
  await control.addFault({ path: CATALOG, answer: { headers: FOR_ALL_ORIGINS, body: catalog } });
  await reloadAndOpenGuides();
  await click('::-p-text(Paragraph)');
  const tags = await page.$$eval('.kx-agent-connect__markdown *', (all) =>
    all.map((one) => [one.localName, ...one.getAttributeNames()].join(' ')),
  );
  expect(new Set(tags)).toEqual(new Set(['p']));
  expect(await page.evaluate(() => 'hacked' in window)).toBe(false);
  expect(await control.requests('/bait')).toEqual([]);
});

test("after a change of connection the key is hidden again, and is the new connection's", async () => {
  const { page, call, server } = workspace;
  const other = await startSampleServer();
  const revealAndCopy = async (key: string) => {
    await openGuides();
    await shows('******');
    for (const each of [server.apiKey, other.apiKey]) expect(await page.content()).not.toContain(each);
    await click('.kx-agent-connect [aria-label="显示 API Key"]');
    await shows(key);
    expect((await copyCodeBlocks())[0]).toContain(key);
    await click('.kx-connect-agent [aria-label="关闭"]');
    await page.waitForSelector('.kx-connect-agent', { hidden: true });
  };
  try {
    await call('credentials.save-and-connect', {
      baseUrl: other.services.api,
      apiKey: other.apiKey,
      name: 'Other',
    });
    await page.reload();
    await revealAndCopy(other.apiKey);
    const browser = await page.$('.kx-file-browser');
    await click('[data-action="workspace-account-menu"]');
    await click('[data-switcher-connection-id][aria-current="false"]');
    await page.waitForFunction((before) => !before?.isConnected, {}, browser);
    await revealAndCopy(server.apiKey);

    const stored = await storedTexts(workspace);
    for (const key of [server.apiKey, other.apiKey]) expect(stored).not.toContain(key);
  } finally {
    await other.close();
  }
});
