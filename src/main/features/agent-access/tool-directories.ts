import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { readTextFile } from '@desktop-kit/system/regular-file';
import { type AgentId, placesOf } from '@shared/agents';
import type { ToolFolders } from '@shared/agents/agent-record';
import { compareSemver, parseSemver } from '@shared/plugin-version';
import { exists } from './catalog-path';

// A desktop launcher starts us with a minimal PATH, so we add the directories where users install tools. Their
// order decides which copy of a program is used.

export const MINIMAL_SYSTEM_DIRS = ['/usr/bin', '/bin', '/usr/sbin', '/sbin'];

export const SHARED_SYSTEM_DIRS = [
  '/opt/homebrew/bin',
  '/opt/homebrew/sbin',
  '/usr/local/bin',
  '/usr/local/sbin',
];

const AGENT_FOLDERS = new Map(placesOf('toolFolders'));
/** Ends a list of agents: those that it doesn't name follow in the usual order. */
const EVERY_AGENT = [...AGENT_FOLDERS.keys()];

const MAC_APP_CLI_DIRS = foldersOf('macApps', 'cursor', 'antigravity', 'mosk', 'codebuddy', ...EVERY_AGENT);

const NODE_MANAGER_DIRS = [
  '.volta/bin',
  '.local/share/mise/shims',
  '.asdf/shims',
  '.nodenv/shims',
  '.fnm/current/bin',
  '.fnm/aliases/default/bin',
];

const MAC_FNM_DIR = 'Library/Application Support/fnm/aliases/default/bin';
const MAC_PNPM_DIR = 'Library/pnpm';

const TOOL_DIRS = distinct([
  '.local/bin',
  ...foldersOf('home', 'claude-code'),
  '.npm-global/bin',
  '.yarn/bin',
  '.local/share/pnpm',
  ...foldersOf('home', 'opencode'),
  '.cargo/bin',
  '.bun/bin',
  ...foldersOf('home', 'qoder', 'mosk', ...EVERY_AGENT),
]);

export const WINDOWS_TOOL_DIRS = distinct([
  'AppData/Roaming/npm',
  '.local/bin',
  'AppData/Local/pnpm',
  ...foldersOf('windows', 'antigravity', 'qoder'),
  '.cargo/bin',
  '.bun/bin',
  ...foldersOf('windows', ...EVERY_AGENT),
  'AppData/Local/Volta/bin',
  '.volta/bin',
]);

/** The directories for scripts that search by themselves, because they may run on another machine. */
export const SCRIPT_TOOL_DIRS = {
  /** In the home directory, like `tools`. Those of nvm come between the two. */
  nodeManagers: [...NODE_MANAGER_DIRS, MAC_FNM_DIR],
  tools: [...TOOL_DIRS, MAC_PNPM_DIR],
  macApps: MAC_APP_CLI_DIRS,
};

// Older versions can't run the plug-ins.
const OLDEST_USEFUL_NODE = 18;

/** Lists the user's own tool directories on macOS and Linux, whether they exist or not. */
export async function listUserToolDirs(
  home: string,
  platform: NodeJS.Platform,
  { isIsolated = false } = {},
): Promise<string[]> {
  const inHome = (directories: string[]) => directories.map((directory) => join(home, directory));
  const isMac = platform === 'darwin';
  return [
    ...inHome(NODE_MANAGER_DIRS),
    ...(isMac ? inHome([MAC_FNM_DIR, MAC_PNPM_DIR]) : []),
    ...(isMac && !isIsolated ? MAC_APP_CLI_DIRS : []),
    ...(await listNvmNodeBinDirs(home)),
    ...inHome(TOOL_DIRS),
  ];
}

export async function listWindowsToolDirs(home: string): Promise<string[]> {
  const codexVersions = join(home, 'AppData', 'Local', 'OpenAI', 'Codex', 'bin');
  const names = await readdir(codexVersions).catch((): string[] => []);
  return [
    ...WINDOWS_TOOL_DIRS.map((directory) => join(home, directory)),
    ...names
      .sort()
      .reverse()
      .map((name) => join(codexVersions, name)),
  ];
}

/** Lists nvm's bin directories: the user's default version first, then the newest first. */
export async function listNvmNodeBinDirs(home: string): Promise<string[]> {
  const versionsDir = join(home, '.nvm', 'versions', 'node');
  const binOf = (name: string) => join(versionsDir, name, 'bin');
  const found = await readdir(versionsDir).catch((): string[] => []);
  const hasBin = await Promise.all(found.map((name) => exists(binOf(name))));
  const names = found
    .filter((_, index) => hasBin[index])
    .sort((a, b) => compareSemver(b, a) || b.localeCompare(a));

  const alias = await readTextFile(join(home, '.nvm', 'alias', 'default')).catch(() => '');
  const preferred = names.find((name) => isNamedBy(alias.trim(), name));
  if (!preferred || preferred === names[0]) return names.map(binOf);
  const others = names.filter((name) => name !== preferred);
  return (isUseful(preferred) ? [preferred, ...others] : [...others, preferred]).map(binOf);
}

/** An alias may be a version prefix. */
function isNamedBy(alias: string, name: string): boolean {
  if (!alias) return false;
  const version = alias.replace(/^v/i, '');
  const normalized = parseSemver(name)?.normalized;
  return (
    name === alias ||
    name === `v${version}` ||
    (isUseful(name) && (normalized === version || normalized?.startsWith(`${version}.`) === true))
  );
}

function isUseful(name: string): boolean {
  return (parseSemver(name)?.major ?? 0) >= OLDEST_USEFUL_NODE;
}

function foldersOf(system: keyof ToolFolders, ...agentIds: AgentId[]): string[] {
  return distinct(agentIds.flatMap((agentId) => AGENT_FOLDERS.get(agentId)?.[system] ?? []));
}

function distinct(directories: string[]): string[] {
  return [...new Set(directories)];
}
