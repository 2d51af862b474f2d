/*
 * Collects the signs that an agent is installed on this machine and connected to the product.
 * findOnThisMachine runs the searches for programs, applications, settings and integration at the
 * same time, and reads the plug-in version and MCP entries afterwards, only if the integration
 * search had a match. The searches take catalog paths, which are filtered by platform and expanded
 * with the given home directory. Evidence is returned as labelled text, while matches keep their
 * catalog form.
 */
import { readdir } from 'node:fs/promises';
import { readTextFile } from '@desktop-kit/system/regular-file';
import { discoverHollowmereInstances } from '@main/features/activity/harness/instances';
import { expandHome } from '@main/shared/home-folder';
import { fieldsOf, isRecord, parseJson } from '@shared/untyped-input';
import type { AgentSpec } from '../agent-catalog';
import { exists, existsOnPlatform, isMacOnlyPath, isWindowsOnlyPath } from '../catalog-path';
import { mcpConfigurationPaths } from '../configuration/mcp-entry';
import type { AgentFindings } from './agent-info';
import { isExecutableFile, isIsolatedFromSystem } from './find-program';
import { readLocalInstalledPluginMeta } from './installed-plugin';
import { pathContainsQuorindale } from './marker-search';

export interface LocalSearch {
  home: string;
  platform: NodeJS.Platform;
  /**
   * Gives null if the program isn't found.
   */
  findProgram(command: string, excludeSuffixes: readonly string[]): Promise<string | null>;
}

/** Other programs create Copilot's directory too, so one of these files must be in it. */
const COPILOT_RUNTIME_ARTIFACTS = [
  'config.json',
  'mcp-config.json',
  'hooks',
  'session-state',
  'instructions',
  'skills',
];

/** Detects a local agent using only the file system. */
export async function findOnThisMachine(spec: AgentSpec, search: LocalSearch): Promise<AgentFindings> {
  const [programs, binaries, applications, configDirEvidence, integration] = await Promise.all([
    findPrograms(spec, search),
    findBinaries(spec, search),
    findApplications(spec, search),
    findConfigDirs(spec, search),
    spec.id === 'hollowmere' ? findInstances(search) : findIntegration(spec, search),
  ]);
  // What remains in matches must be lists of matches only, because any list in it that isn't empty
  // marks the agent as connected. Unreadable paths are taken out for that reason: they don't prove
  // a connection.
  const { instances, unreadable, ...matches } = integration;
  const isConnected = Object.values(matches).some((paths) => paths.length > 0);
  const plugin = isConnected ? await readLocalInstalledPluginMeta(spec.id, search.home) : undefined;
  const mcp = isConnected ? await findMcpEntries(spec, search) : { entries: [], unparsable: [] };
  return {
    ...matches,
    unreadable: [...unreadable, ...mcp.unparsable],
    runtimeEvidence: [...programs, ...binaries, ...applications, ...instances],
    configDirEvidence,
    configPath: expandHome(spec.configPaths[0], search.home),
    pluginVersion: plugin?.version,
    mcpEntries: mcp.entries,
  };
}

async function findMcpEntries(spec: AgentSpec, { home }: LocalSearch) {
  const entries: unknown[] = [];
  const unparsable: string[] = [];
  for (const path of mcpConfigurationPaths(spec)) {
    // A file that can't be read counts as empty, so it gives neither an entry nor an unparsable
    // path.
    const text = await readTextFile(expandHome(path, home)).catch(() => '');
    const document = parseJson(text);
    // The value may be one entry or a list of them. Both end up as single entries, and a missing
    // one adds nothing.
    entries.push(...[fieldsOf(fieldsOf(document).mcpServers).quorindale ?? []].flat());
    // Reported only if the quoted name is in the text, so a broken file that has nothing to do
    // with the product is left out.
    if (!isRecord(document) && text.includes('"quorindale"')) unparsable.push(path);
  }
  return { entries, unparsable };
}

async function findPrograms(spec: AgentSpec, { findProgram }: LocalSearch): Promise<string[]> {
  const paths = await Promise.all(
    spec.commands.map((command) => findProgram(command, spec.excludeCommandSuffixes ?? [])),
  );
  return paths.filter((path) => path !== null).map((path) => `CLI: ${path}`);
}

function findBinaries({ binaryPaths }: AgentSpec, { home, platform }: LocalSearch): Promise<string[]> {
  const isForWindows = platform === 'win32';
  // The two sides must agree: Windows gets only the Windows paths, and other platforms get only
  // the rest.
  const paths = binaryPaths.filter((path) => isWindowsOnlyPath(path) === isForWindows).filter(isSearched);
  return labelled('可执行文件', paths, home, (path) => isExecutableFile(path, platform));
}

function findApplications({ appPaths }: AgentSpec, { home, platform }: LocalSearch): Promise<string[]> {
  // Unlike the binaries, this drops only the macOS paths on other platforms. The remaining ones
  // are tried everywhere.
  const paths = appPaths.filter((path) => platform === 'darwin' || !isMacOnlyPath(path)).filter(isSearched);
  return labelled('应用', paths, home, exists);
}

function findConfigDirs({ id, detectPaths }: AgentSpec, { home, platform }: LocalSearch): Promise<string[]> {
  const paths = detectPaths.filter((path) => existsOnPlatform(path, platform));
  // For Copilot the mere existence of the directory isn't enough.
  return labelled('配置目录', paths, home, id === 'copilot' ? hasRealConfigArtifacts : exists);
}

/**
 * Each instance's database path stands for both a plug-in and an MCP match, so one instance is
 * enough to count as connected. It has the same shape as the result of findIntegration, so the
 * caller can treat both alike.
 */
async function findInstances({ home }: LocalSearch) {
  const names = (await discoverHollowmereInstances(home)).map(({ instanceName }) => instanceName);
  const databases = names.map((name) => `~/.kx-hollowmere/data/${name}/hollowmere.sqlite3`);
  return {
    instances: names.map((name) => `实例: ${name}`),
    pluginMatches: databases,
    mcpMatches: databases,
    hookMatches: [],
    unreadable: [],
  };
}

async function findIntegration(spec: AgentSpec, { home, platform }: LocalSearch) {
  const { pluginInspectPaths, mcpInspectPaths, hookInspectPaths } = spec;
  // A path may be in several of the lists, and the set makes sure that it is searched once.
  const paths = [...new Set([...pluginInspectPaths, ...mcpInspectPaths, ...hookInspectPaths])];
  const hits = await Promise.all(paths.map((path) => pathContainsQuorindale(path, home, platform)));
  // hits has the same order as paths. An undefined hit means unreadable and is falsy here, so such
  // a path appears only under unreadable and not as a match.
  const isHit = (path: string) => hits[paths.indexOf(path)];
  return {
    instances: [],
    pluginMatches: pluginInspectPaths.filter(isHit),
    mcpMatches: mcpInspectPaths.filter(isHit),
    hookMatches: hookInspectPaths.filter(isHit),
    unreadable: paths.filter((_, index) => hits[index] === undefined),
  };
}

async function hasRealConfigArtifacts(path: string): Promise<boolean> {
  // A missing or unreadable directory gives no names and so counts as not configured.
  const names = await readdir(path).catch((): string[] => []);
  return names.some((name) => COPILOT_RUNTIME_ARTIFACTS.includes(name));
}

/**
 * Paths under the home directory are always searched. Others belong to the system and are skipped
 * while the search is isolated from it.
 */
function isSearched(path: string): boolean {
  return path.startsWith('~/') || !isIsolatedFromSystem();
}

/**
 * Checks the paths at the same time, but keeps the catalog order in the result, since found is
 * matched to paths by index.
 */
async function labelled(
  label: string,
  catalogPaths: string[],
  home: string,
  isThere: (path: string) => Promise<boolean>,
): Promise<string[]> {
  const paths = catalogPaths.map((path) => expandHome(path, home));
  const found = await Promise.all(paths.map(isThere));
  return paths.filter((_, index) => found[index]).map((path) => `${label}: ${path}`);
}
