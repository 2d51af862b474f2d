/*
 * Runs the same expectations against both ways of finding agents: the local one, and the Python
 * script meant for machines reached over SSH. Each test writes a small home directory, passes it
 * to `find` and compares the findings for one agent of the real catalog. A change to one
 * implementation that isn't made in the other therefore fails here. The tests cover plug-in
 * versions, traces of the integration, unreadable files and evidence of the agent itself.
 */
import { symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { runProcess } from '@desktop-kit/system/child-process';
import { pythonProgram, readPythonResult } from '@main/features/remote-machine/remote-python';
import type { RemoteMachine } from '@shared/machines';
import { fake } from '@testing/fake';
import { succeeded } from '@testing/succeeded';
import { describe, expect, test } from 'vitest';
import type { RemoteMachineService } from '../../remote-machine/remote-machine.service';
import { QUORINDALE_AGENT_CATALOG } from '../agent-catalog';
import { addToHome, type HomeFiles, makeHome, PROGRAM } from '../testing/home';
import type { AgentFindings } from './agent-info';
import { resolveBinary } from './find-program';
import { findOnThisMachine } from './local-findings';
import { findOnRemoteMachine } from './remote-findings';

/**
 * The common signature that lets one suite drive both implementations.
 */
type Find = (agentId: string, home: string) => Promise<AgentFindings>;

const specOf = (agentId: string) => QUORINDALE_AGENT_CATALOG.find(({ id }) => id === agentId)!;

const findHere: Find = (agentId, homeDir) =>
  findOnThisMachine(specOf(agentId), {
    home: homeDir,
    platform: 'linux',
    // The empty PATH keeps programs on the PATH of the person running the tests out of the result;
    // the tool directories under `homeDir` are still searched.
    findProgram: (command, excludeSuffixes) =>
      resolveBinary(command, { excludeSuffixes, homeDir, env: { PATH: '' }, platform: 'linux' }),
  });

/** The script runs as it does over SSH, but in a home directory of the test. */
const findOverSsh: Find = async (agentId, home) => {
  // Only the transport is replaced. The script and its payload are assembled by the real
  // `pythonProgram`, and the output is read by the real `readPythonResult`, so a syntax error in
  // the script shows up here. This needs a `python3` in one of the directories below.
  const machines = fake<RemoteMachineService>({
    async execPythonJson(_machine, script, payload) {
      // The environment is given in full instead of extending the current one, and `HOME` is what
      // leads the script to the test's files.
      const env = { HOME: home, LC_ALL: 'C', PATH: '/usr/local/bin:/usr/bin:/bin' };
      const run = await runProcess('python3', ['-'], { input: pythonProgram(script, payload), env });
      return readPythonResult({ ...run, ok: run.code === 0, error: run.stderr }, () => {});
    },
  });
  const findings = await findOnRemoteMachine([specOf(agentId)], fake<RemoteMachine>({}), machines);
  return succeeded(findings).of(specOf(agentId));
};

const codexCache = '.codex/plugins/cache/quorindale';
const antigravity = '.gemini/config/plugins/quorindale-memory';

describe.each([
  ['on this machine', findHere],
  ['over SSH', findOverSsh],
])('%s', (_, find) => {
  // Versions are compared by number, so 1.10.0 beats 1.2.0, and the truncated JSON with 9.0 is
  // skipped without spoiling the others. For claude-code the latest update decides, not the
  // highest version: 1.9.0 wins over 2.0.0, and the newest entry is passed over because its
  // version is empty. In mosk an empty `version` gives way to `pluginVersion`. A range like
  // "^0.3.1" yields 0.3.1, but "workspace:*" yields nothing.
  test.each<[string, HomeFiles, string | undefined]>([
    [
      'codex',
      {
        [`${codexCache}/a/.codex-plugin/plugin.json`]: { version: '1.2.0' },
        [`${codexCache}/b/new/.codex-plugin/plugin.json`]: { version: ' 1.10.0 ' },
        [`${codexCache}/c/.codex-plugin/plugin.json`]: '{"version": "9.0',
      },
      '1.10.0',
    ],
    [
      'claude-code',
      {
        '.claude/plugins/installed_plugins.json': {
          plugins: {
            'quorindale-memory@quorindale': [
              { version: '2.0.0', lastUpdated: '2026-01-01' },
              { version: '1.9.0', lastUpdated: '2026-02-01' },
              { version: '', lastUpdated: '2026-03-01' },
            ],
          },
        },
      },
      '1.9.0',
    ],
    [
      'mosk',
      {
        '.quorindale/agent-integrations/mosk/integration.json': {
          name: 'quorindale-memory',
          version: '',
          pluginVersion: '0.4.2',
        },
        '.quorindale/agent-integrations/mosk-cn/integration.json': { version: '3.0.0' },
      },
      '0.4.2',
    ],
    [
      'dsh',
      {
        '.dsh/profiles/web/package.json': { dependencies: { '@quorindale/dsh-memory-plugin': '^0.3.1' } },
      },
      '0.3.1',
    ],
    [
      'dsh',
      {
        '.dsh/profiles/web/package.json': {
          dependencies: { '@quorindale/dsh-memory-plugin': 'workspace:*' },
        },
      },
      undefined,
    ],
    [
      'antigravity',
      {
        [`${antigravity}/mcp_config.json`]: {
          mcpServers: { quorindale: { env: { QUORINDALE_INTEGRATION_VERSION: 'v1.4.0' } } },
        },
        [`${antigravity}/hooks.json`]: "QUORINDALE_INTEGRATION_VERSION = '2.0.1'",
      },
      '1.4.0',
    ],
    [
      'qoder',
      {
        '.qoder/plugins/installed_plugins_v2.json': {
          plugins: { 'Quorindale-memory': [{ version: '1.0.0' }] },
        },
        '.qoder-cn/plugins/installed_plugins_v2.json': { 'quorindale-memory': { version: '1.0.1-rc.1' } },
      },
      '1.0.1-rc.1',
    ],
  ])('the plug-in version of %s', async (agentId, files, version) => {
    expect((await find(agentId, await makeHome(files))).pluginVersion).toBe(version);
  });

  test('a user or a home directory with the name of the product connects nothing', async () => {
    // The product's name is now part of every absolute path below, so a search of whole paths or
    // of the whole file text would match by mistake.
    const home = join(await makeHome(), 'quorindale');
    await addToHome(home, {
      '.codex/config.toml': `[projects."${home}/work"]\ntrust_level = "trusted"\n`,
      '.codex/plugins/other/x': '',
    });
    expect(await find('codex', home)).toMatchObject({ pluginMatches: [], mcpMatches: [], hookMatches: [] });

    // The same home directory now has a real plug-in table. Its name is written with a capital, so
    // letter case mustn't matter, and the one file is expected under both kinds of match.
    await addToHome(home, { '.codex/config.toml': `[plugins."Quorindale-memory"]\nsource = "${home}"\n` });
    expect(await find('codex', home)).toMatchObject({
      pluginMatches: ['~/.codex/config.toml'],
      mcpMatches: ['~/.codex/config.toml'],
    });
  });

  // Builds the `projects` member of `.claude.json`. The folder name ends up in a key, and
  // `ACTING_PARTS` looks only at the `mcpServers` inside a project, so the key alone connects
  // nothing.
  const project = (folder: string, settings = {}) => ({ projects: { [`/work/${folder}`]: settings } });
  const CODEX = '.codex/config.toml';
  // The rows follow `ACTING_PARTS`. `hooks.state` is excepted although it lies within `hooks`, and
  // the commented server stands inside a table that counts, so its lines must be dropped as
  // comments. `notify` counts because it precedes the first table. The history of a million
  // characters puts the server far into the file, where reading just the beginning would miss it.
  // A plug-in set to `false` is ignored, and `extraKnownMarketplaces` isn't among the members that
  // count.
  test.each<[string, string, HomeFiles, boolean]>([
    ['a project of that name', 'codex', { [CODEX]: '[projects."/work/quorindale-notes"]\n' }, false],
    ['a trusted hook that is gone', 'codex', { [CODEX]: '[hooks.state."quorindale"]\nhash = "1"\n' }, false],
    [
      'a commented MCP server',
      'codex',
      { [CODEX]: '[mcp_servers.a]\n# [mcp_servers.quorindale]\n# url = "http://quorindale"\n' },
      false,
    ],
    ['an MCP server', 'codex', { [CODEX]: '[projects.a]\n[mcp_servers.quorindale]\n' }, true],
    ['a notifier above the tables', 'codex', { [CODEX]: 'notify = ["quorindale-memory"]\n[tui]\n' }, true],
    ['a project of that name', 'claude-code', { '.claude.json': project('quorindale-notes') }, false],
    [
      'an MCP server of one project, far down',
      'claude-code',
      {
        '.claude.json': {
          history: 'x'.repeat(1_000_000),
          ...project('a', { mcpServers: { quorindale: { url: 'http://old' } } }),
        },
      },
      true,
    ],
    [
      'a marketplace and a disabled plug-in',
      'claude-code',
      {
        '.claude/settings.json': {
          extraKnownMarketplaces: { quorindale: {} },
          enabledPlugins: { 'quorindale-memory@quorindale': false },
        },
      },
      false,
    ],
    [
      'a hook',
      'claude-code',
      { '.claude/settings.json': { hooks: { Stop: [{ command: 'quorindale-memory stop' }] } } },
      true,
    ],
  ])('%s in the settings of %s', async (_name, agentId, files, isConnected) => {
    const { pluginMatches, mcpMatches, hookMatches } = await find(agentId, await makeHome(files));
    // It doesn't matter here which list has the match, only whether there is one.
    expect([...pluginMatches, ...mcpMatches, ...hookMatches].length > 0).toBe(isConnected);
  });

  test('an own configuration with comments is told apart from one without an entry', async () => {
    const file = (text: string) => makeHome({ '.cursor/mcp.json': text });
    const entry = '{"mcpServers":{"quorindale":{"url":"http://old"}}}';
    const unreadable = async (text: string) => (await find('cursor', await file(text))).unreadable;
    // The comment line makes the file invalid as JSON. It has to be reported, because an empty
    // result would look as if the agent had no entry for the product.
    expect(await unreadable(`// mine\n${entry}`)).toEqual(['~/.cursor/mcp.json']);
    expect(await unreadable(entry)).toEqual([]);
  });

  test('a link into another application is not this agent', async () => {
    const inside = 'Apps/DSH.app/Contents/Resources/runtime/cli/bin/dsh';
    // `.local/bin/other` is there so that the directory exists when the link is created in it.
    const home = await makeHome({ [inside]: PROGRAM, '.local/bin/other': PROGRAM, '.bun/bin/dsh': PROGRAM });
    await symlink(join(home, inside), join(home, '.local/bin/dsh'));
    // The link comes to nothing because its real path lies within `DSH.app`, and the search goes
    // on to the separate program in `.bun/bin`.
    expect((await find('dsh', home)).runtimeEvidence).toEqual([`CLI: ${home}/.bun/bin/dsh`]);
  });

  test('Copilot is detected only by a directory with its own files', async () => {
    const home = await makeHome({ '.copilot/other/x': '' });
    // The directory exists but holds nothing that is typical of Copilot, so it mustn't count as
    // evidence.
    expect((await find('copilot', home)).configDirEvidence).toEqual([]);
    await addToHome(home, { '.copilot/session-state/x': '' });
    // `session-state` is what proves the agent, but the evidence names the directory above it.
    expect((await find('copilot', home)).configDirEvidence).toEqual([`配置目录: ${home}/.copilot`]);
  });
});
