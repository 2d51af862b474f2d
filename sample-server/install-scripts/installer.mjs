import { chmodSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, dirname, join } from 'node:path';

const VERSION = '@@VERSION@@';
const { KX_HARNESS, KX_URL, KX_API_KEY = '', KX_LANG, PATH = '', PATHEXT = '' } = process.env;
const home = homedir();
const quorindaleHome = process.env.QUORINDALE_HOME || join(home, '.quorindale');
const configFile = process.env.QUORINDALE_CLI_CONFIG_FILE || join(quorindaleHome, 'kxcli.conf');
const chinese = KX_LANG === 'zh';
const now = new Date().toISOString();

const manifest = { name: 'quorindale-memory', version: VERSION, description: 'Quorindale memory (sample)' };
const hookScript = join(quorindaleHome, 'quorindale-memory', 'hook.mjs');
const hook = (event) => [{ hooks: [{ type: 'command', command: `node "${hookScript}" ${event}` }] }];
const hooks = { hooks: { SessionStart: hook('recall'), Stop: hook('capture') } };
const mcp = {
  mcpServers: {
    quorindale: {
      url: `${KX_URL}/mcp`,
      headers: { Authorization: `Bearer ${KX_API_KEY}` },
      env: { QUORINDALE_INTEGRATION_VERSION: VERSION },
    },
  },
};
const registration = [
  { version: VERSION, installedAt: now, lastUpdated: now, installPath: dirname(hookScript) },
];
const dshProfile = (name) => ({
  [`.dsh/profiles/${name}/package.json`]: {
    dependencies: { '@quorindale/dsh-memory-plugin': 'link:node_modules/@quorindale/dsh-memory-plugin' },
  },
  [`.dsh/profiles/${name}/node_modules/@quorindale/dsh-memory-plugin/package.json`]: manifest,
});

/** What each agent reads: an object joins the JSON that is there, a text replaces the file. */
const plugins = {
  claude: {
    id: 'claude-code',
    commands: ['claude'],
    files: {
      '.claude/settings.json': hooks,
      '.claude/plugins/installed_plugins.json': { plugins: { 'quorindale-memory@quorindale': registration } },
      '.claude.json': mcp,
    },
  },
  codex: {
    commands: ['codex'],
    files: {
      '.codex/hooks.json': hooks,
      '.codex/plugins/cache/quorindale/quorindale-memory/.codex-plugin/plugin.json': manifest,
    },
  },
  antigravity: {
    commands: ['agy'],
    files: {
      '.gemini/config/plugins/quorindale-memory/plugin.json': manifest,
      '.gemini/config/plugins/quorindale-memory/hooks.json': hooks,
      '.gemini/config/plugins/quorindale-memory/mcp_config.json': mcp,
    },
  },
  cursor: {
    commands: ['cursor', 'cursor-agent'],
    files: { '.cursor/hooks.json': hooks, '.cursor/mcp.json': mcp },
  },
  mosk: { commands: ['mosk'], files: { '.mosk/hooks.json': hooks, '.mosk/mcp.json': mcp } },
  'mosk-cn': { commands: ['mosk-cn'], files: { '.mosk-cn/hooks.json': hooks, '.mosk-cn/mcp.json': mcp } },
  'mosk-cli': {
    commands: ['mosk-cli', 'moskcli', 'moskx'],
    files: { '.mosk/plugins/cache/quorindale/quorindale-memory/.codex-plugin/plugin.json': manifest },
  },
  opencode: {
    commands: ['opencode'],
    files: {
      '.config/opencode/plugins/quorindale/package.json': manifest,
      '.config/opencode/quorindale-config.json': { quorindale: { url: KX_URL } },
    },
  },
  zcode: { commands: ['zcode'], files: { '.zcode/hooks.json': hooks, '.zcode/mcp.json': mcp } },
  pi: {
    commands: ['pi'],
    files: {
      '.pi/agent/extensions/quorindale/package.json': manifest,
      '.pi/agent/extensions/quorindale/index.ts':
        '/** quorindale-memory: the sample does nothing. */\nexport default () => {};\n',
    },
  },
  kimicode: {
    commands: ['kimi'],
    files: {
      '.kimi-code/plugins/installed.json': { plugins: { 'quorindale-memory': { version: VERSION } } },
      '.kimi-code/plugins/managed/quorindale-memory/kimi.plugin.json': manifest,
    },
  },
  codebuddy: {
    commands: ['codebuddy'],
    files: { '.codebuddy/hooks.json': hooks, '.codebuddy/mcp.json': mcp },
  },
  qoder: {
    commands: ['qodercli', 'qoderclicn'],
    files: {
      '.qoder/settings.json': hooks,
      '.qoder/plugins/installed_plugins_v2.json': {
        plugins: { 'quorindale-memory@quorindale': registration },
      },
    },
  },
  copilot: {
    commands: [],
    files: { '.copilot/hooks/quorindale-copilot.json': hooks, '.copilot/mcp-config.json': mcp },
  },
  dsh: { commands: ['dsh'], files: dshProfile('web') },
  'dsh-desktop': { commands: [], files: dshProfile('desktop') },
};

if (!KX_URL) fail('--url is missing');
writeJson(configFile, { url: KX_URL, ...(KX_API_KEY && { api_key: KX_API_KEY }) });
chmodSync(configFile, 0o600);
writeText(hookScript, '// The sample plug-in neither recalls nor records.\n');

const notDone = [];
const harnesses = (KX_HARNESS || 'cli').split(',').filter(Boolean);
// One of several editions is enough, as for "mosk,mosk-cn".
const present = harnesses.filter((name) => name !== 'cli' && isPresent(name));
for (const name of present.length > 0 ? present : harnesses) install(name);
const warning = await checkServer();
if (warning) notDone.push(warning);

if (notDone.length > 0) {
  console.log(chinese ? '\n未完成：' : '\nNot done:');
  for (const reason of notDone) console.log(`- ${reason}`);
}

function install(name) {
  if (name === 'cli') return installCommand();
  const plugin = plugins[name];
  if (!plugin) fail(`unknown harness ${name}`);
  if (!isPresent(name)) {
    notDone.push(
      chinese
        ? `${name}：PATH 中未找到 ${plugin.commands[0]}`
        : `${name}: ${plugin.commands[0]} not found in PATH`,
    );
    return;
  }
  for (const [path, content] of Object.entries(plugin.files)) {
    const file = join(home, ...path.split('/'));
    if (typeof content === 'string') writeText(file, content);
    else writeJson(file, content);
  }
  const record = join(quorindaleHome, 'agent-integrations', plugin.id ?? name, 'integration.json');
  writeJson(record, { name: manifest.name, version: VERSION, updatedAt: now });
  console.log(`==> ${name}: ${manifest.name} ${VERSION}`);
}

function installCommand() {
  const [file, start] = process.platform === 'win32' ? ['kx.cmd', '@'] : ['kx', '#!/bin/sh\n'];
  const program = join(home, '.local', 'bin', file);
  writeText(program, `${start}echo kx ${VERSION}\n`);
  chmodSync(program, 0o755);
  console.log(`==> kx: ${program}`);
}

function isPresent(name) {
  const { commands = [] } = plugins[name] ?? {};
  const endings = ['', ...PATHEXT.split(';')];
  const found = (command) =>
    PATH.split(delimiter).some((directory) =>
      endings.some((ending) => existsSync(join(directory, command + ending))),
    );
  return commands.length === 0 || commands.some(found);
}

async function checkServer() {
  try {
    const headers = KX_API_KEY ? { Authorization: `Bearer ${KX_API_KEY}` } : {};
    const { status } = await fetch(`${KX_URL}/api/v1/system/status`, {
      headers,
      signal: AbortSignal.timeout(5000),
    });
    if (status < 400) return undefined;
    if (status !== 401 && status !== 403) {
      return chinese ? `服务状态检查返回 HTTP ${status}` : `The server status check returned HTTP ${status}`;
    }
    if (KX_API_KEY) return chinese ? '服务拒绝了该 API key' : 'The server rejected the API key';
    return chinese ? '服务需要 API key' : 'The server requires an API key';
  } catch {
    return chinese ? `无法连接 ${KX_URL}` : `Cannot reach ${KX_URL}`;
  }
}

function writeJson(file, addition) {
  let held = {};
  if (existsSync(file)) {
    try {
      held = JSON.parse(readFileSync(file, 'utf8'));
    } catch {
      if (file !== configFile) fail(`${file} is not valid JSON and was left as it is`);
    }
  }
  writeText(file, `${JSON.stringify(merge(held, addition), null, 2)}\n`);
}

/** Entries of an earlier installation make room for the new ones. */
function merge(held, addition) {
  if (Array.isArray(addition)) {
    const others = Array.isArray(held) ? held : [];
    return [...others.filter((entry) => !JSON.stringify(entry).includes('quorindale')), ...addition];
  }
  if (typeof addition !== 'object') return addition;
  const merged = { ...(typeof held === 'object' ? held : {}) };
  for (const [key, value] of Object.entries(addition)) merged[key] = merge(merged[key], value);
  return merged;
}

function writeText(file, text) {
  mkdirSync(dirname(file), { recursive: true });
  // The API key may be in it.
  writeFileSync(file, text, { mode: 0o600 });
}

function fail(reason) {
  console.log(`xx ${reason}`);
  process.exit(1);
}
