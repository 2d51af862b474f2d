/*
 * Runs the entry code against real files in a temporary home, and against a faked service for
 * another machine. The tests cover three outcomes: an entry is written or moved, a file stays as
 * it is without a word, or it stays and the user gets a message. Several of them compare the raw
 * text or bytes afterwards, since a refused file must not change at all.
 */
import { writeFileSync } from 'node:fs';
import { chmod, readFile, rename, stat, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import type { RemoteMachine } from '@shared/machines';
import { fake } from '@testing/fake';
import { afterEach, expect, test, vi } from 'vitest';
import type { RemoteMachineService } from '../../remote-machine/remote-machine.service';
import { QUORINDALE_AGENT_CATALOG } from '../agent-catalog';
import { makeHome } from '../testing/home';
import { updateRemoteMcpEntries, writeDirectMcpConfigIfApplicable } from './mcp-entry';
import { editSharedFile, localSharedFile } from './shared-file';

// Otherwise the stubbed HOME of one test would still apply in the next.
afterEach(() => vi.unstubAllEnvs());

const configure = (agentId: string, home: string, apiKey = 'key', platform?: NodeJS.Platform) => {
  // Must come before the call, which expands `~` in the catalog's paths.
  vi.stubEnv('HOME', home);
  const spec = QUORINDALE_AGENT_CATALOG.find(({ id }) => id === agentId)!;
  return writeDirectMcpConfigIfApplicable(spec, { baseUrl: 'http://new', apiKey }, platform);
};
const connect = async (...input: Parameters<typeof configure>) => (await configure(...input)).path;
const entry = (env: object) => ({ args: ['-y', '@quorindale/mcp-server'], command: 'npx', env });

test("the rest of the agent's own file stays, and so do its mode and its link", async () => {
  const home = await makeHome({
    '.claude.json': {
      projects: { '/work': {} },
      mcpServers: { quorindale: { url: 'x' }, other: {} },
      last: 1,
    },
  });
  const file = join(home, '.claude.json');
  // The agent's file becomes a relative link to the real one beside it. `chmod` and `stat` follow
  // links, so the mode set and checked is that of `dotfiles.json`.
  await rename(file, join(home, 'dotfiles.json'));
  await symlink('dotfiles.json', file);
  await chmod(file, 0o640);

  // The reported path is that of the link, not of its target.
  expect(await connect('claude-code', home)).toBe(file);
  expect(JSON.parse(await readFile(join(home, 'dotfiles.json'), 'utf8'))).toEqual({
    projects: { '/work': {} },
    mcpServers: {
      quorindale: entry({ QUORINDALE_API_KEY: 'key', QUORINDALE_BASE_URL: 'http://new' }),
      other: {},
    },
    last: 1,
  });
  expect((await stat(file)).mode & 0o777).toBe(0o640);
});

// These files stay for different reasons. Without a key an existing entry is not overwritten, and
// a URL with `$` names no known server, so there is nothing to move.
test.each([
  ['no JSON', 'cursor', '// mine\n{}', 'key'],
  ['servers of another form', 'cursor', '{"mcpServers":[]}', 'key'],
  ['an entry, while no server is connected', 'cursor', '{"mcpServers":{"quorindale":{}}}', ''],
  ['an agent that takes no entry', 'codex', '{}', 'key'],
  [
    'an entry that refers to a variable',
    'codebuddy',
    '{"mcpServers":{"quorindale":{"url":"http://$KX_HOST"}}}',
    'key',
  ],
])('a file stays as it is: %s', async (_, agentId, text, apiKey) => {
  const path = agentId === 'codebuddy' ? '.codebuddy/mcp.json' : '.cursor/mcp.json';
  const home = await makeHome({ [path]: text });
  expect(await connect(agentId, home, apiKey)).toBeUndefined();
  expect(await readFile(join(home, path), 'utf8')).toBe(text);
});

// An empty file is not the same as a missing one: a missing file is started from `{}`, while empty
// text is refused as not being JSON.
test.each([
  ['comments', '// mine\n{}', 0o600],
  ['a trailing comma', '{"a":1,}', 0o600],
  ['no text yet', '', 0o600],
  ['read-only', '{}', 0o444],
])('a file with %s is left alone, and the user learns what to enter', async (_, text, mode) => {
  const home = await makeHome({ '.cursor/mcp.json': text });
  const file = join(home, '.cursor/mcp.json');
  await chmod(file, mode);
  const { path, leftAlone } = await configure('cursor', home, 'a-secret-key-of-some-length');
  expect([path, leftAlone?.path]).toEqual([undefined, file]);
  expect(leftAlone?.message).toContain('"QUORINDALE_BASE_URL": "http://new"');
  // The message shows the entry to add by hand, so the key in it has to be masked.
  expect(leftAlone?.message).not.toContain('a-secret-key-of-some-length');
  expect(await readFile(file, 'utf8')).toBe(text);
});

test('a file that is not UTF-8 is left alone', async () => {
  const home = await makeHome({ '.cursor/mcp.json': '{}' });
  const file = join(home, '.cursor/mcp.json');
  // In latin1 the é is the single byte 0xE9, which is invalid UTF-8 before a quotation mark.
  // Comparing bytes shows a change that decoding would hide.
  const bytes = Buffer.from('{"mcpServers":{"caf\xe9":{}}}', 'latin1');
  writeFileSync(file, bytes);
  expect((await configure('cursor', home, 'key')).leftAlone?.message).toContain('UTF-8');
  expect(await readFile(file)).toEqual(bytes);
});

// The read fails before the edit sees any text. Text that was never seen counts as possibly
// mentioning the product, so the failure is reported even though no new entry was planned.
test("a file on another machine that can't be read may have an entry, so the user is told", async () => {
  const machines = fake<RemoteMachineService>({
    readRemoteFile: async () => ({ ok: false, content: '', error: 'too large' }),
  });
  const spec = QUORINDALE_AGENT_CATALOG.find(({ id }) => id === 'claude-code')!;
  const connection = { baseUrl: 'http://new', apiKey: 'key' };
  const outcome = await updateRemoteMcpEntries(spec, connection, fake<RemoteMachine>({ id: 'm' }), machines);
  expect(outcome.leftAlone).toMatchObject({
    path: '~/.claude.json',
    message: expect.stringContaining('too large'),
  });
});

// The first call gets startups 1 and writes 2 behind the edit's back, the second gets 2 and writes
// 3. The third finds `texts` empty, so its result is kept, with startups 3.
test('what the running agent writes in that moment is kept', async () => {
  const home = await makeHome({ '.claude.json': { startups: 1 } });
  const path = join(home, '.claude.json');
  const texts = ['{"startups":2}', '{"startups":3}'];
  await editSharedFile(localSharedFile(path), (old) => {
    const meanwhile = texts.shift();
    if (meanwhile) writeFileSync(path, meanwhile);
    return JSON.stringify({ ...JSON.parse(old!), ours: true });
  });
  expect(JSON.parse(await readFile(path, 'utf8'))).toEqual({ startups: 3, ours: true });
});

test('on Windows the entry starts npx through its shell, also in a file with a byte order mark', async () => {
  const home = await makeHome({ '.cursor/mcp.json': '\uFEFF{"mcpServers":{"other":{}}}' });
  const file = await connect('cursor', home, 'key', 'win32');
  // `JSON.parse` rejects a leading byte order mark, so this also shows that the written file no
  // longer has one.
  expect(JSON.parse(await readFile(file!, 'utf8')).mcpServers).toMatchObject({
    other: {},
    quorindale: { command: 'cmd', args: ['/c', 'npx', '-y', '@quorindale/mcp-server'] },
  });
});

test('a new file is for its owner alone', async () => {
  const home = await makeHome();
  const file = await connect('mosk', home);
  expect(file).toBe(join(home, '.mosk/mcp.json'));
  // The mask drops the file type bits that `mode` also holds.
  expect((await stat(file!)).mode & 0o777).toBe(0o600);
});

test("an installer's entry is moved to the new server, in its own form", async () => {
  const old = {
    url: 'http://old/mcp',
    headers: { Authorization: 'Bearer old', 'X-A': '1' },
    env: { V: '1' },
  };
  const home = await makeHome({ '.copilot/mcp-config.json': { mcpServers: { quorindale: old } } });
  const file = await connect('copilot', home);
  expect(JSON.parse(await readFile(file!, 'utf8')).mcpServers.quorindale).toEqual({
    url: 'http://new/mcp',
    headers: { Authorization: 'Bearer key', 'X-A': '1' },
    env: { V: '1' },
  });
});
