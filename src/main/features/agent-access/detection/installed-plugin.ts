/*
 * Finds the version of the plug-in that an agent has under a home directory, from the records,
 * manifests and settings stored there. Each agent gets an ordered list of sources, and
 * readLocalInstalledPluginMeta calls them one at a time until one gives a version. The factories
 * take paths relative to the home directory and return functions, so no file is read while the
 * table is built. Files go through readText and readJson, which turn a failed read or parse into
 * undefined, and that leads on to the next source.
 */
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { readTextFile } from '@desktop-kit/system/regular-file';
import { entriesOf } from '@main/shared/folder-entries';
import type { AgentId } from '@shared/agents';
import { compareSemver, parseSemver } from '@shared/plugin-version';
import { type Fields, fieldsOf, textField } from '@shared/untyped-input';

/** The installed plug-in, as recorded by one source. */
export interface InstalledPluginMeta {
  /**
   * Manifests and registries give the trimmed text as it stands, while markers in scripts and MCP
   * settings give the normalized form.
   */
  version: string;
  /** A timestamp that breaks ties between equal versions. */
  updatedAt: string;
}

/** Reads one source. Returns undefined if it is missing or unreadable. */
type Source = (home: string) => Promise<InstalledPluginMeta | undefined>;

interface FoundFile<Content> {
  content: Content;
  changedAt: string;
}

/**
 * The table below uses these paths while the module loads, so they must be defined above it. The
 * source factories can stay further down because function declarations are hoisted.
 */
const INTEGRATIONS = '.quorindale/agent-integrations';
const ANTIGRAVITY_PLUGIN = '.gemini/config/plugins/quorindale-memory';
const DSH_PLUGIN = '@quorindale/dsh-memory-plugin';
/**
 * Matches assignments in scripts as well as JSON keys, with or without quotes and a leading v. For
 * example, QUORINDALE_INTEGRATION_VERSION='v1.4.0-beta.1' gives 1.4.0-beta.1 in the first group.
 */
const INTEGRATION_VERSION_RE =
  /QUORINDALE_INTEGRATION_VERSION['"]?\s*[:=]\s*['"]?v?(\d+\.\d+\.\d+(?:[-+][\dA-Za-z.-]+)?)/;

/** The sources of the version beside the integration records, in order of priority. */
const OWN_SOURCES: Readonly<Record<AgentId, readonly Source[]>> = {
  'quorindale-cli': [],
  hollowmere: [],
  'claude-code': [],
  cursor: [],
  mosk: [],
  'mosk-cn': [],
  zcode: [],
  workbuddy: [],
  copilot: [],
  openclaw: [],
  hermes: [],
  opencode: [manifest('.config/opencode/plugins/quorindale/package.json')],
  pi: [manifest('.pi/agent/extensions/quorindale/package.json')],
  dsh: dshProfile('.dsh/profiles/web'),
  'dsh-desktop': dshProfile('.dsh/profiles/desktop'),
  antigravity: [
    manifest(`${ANTIGRAVITY_PLUGIN}/plugin.json`),
    mcpConfiguration(`${ANTIGRAVITY_PLUGIN}/mcp_config.json`),
    versionMarker(`${ANTIGRAVITY_PLUGIN}/hooks.json`),
    scripts(`${ANTIGRAVITY_PLUGIN}/scripts`),
    mcpConfiguration('.gemini/config/mcp_config.json'),
  ],
  kimicode: [manifest('.kimi-code/plugins/managed/quorindale-memory/kimi.plugin.json')],
  codebuddy: [
    manifest(`${INTEGRATIONS}/codebuddy/marketplace/quorindale-memory/.codebuddy-plugin/plugin.json`),
    cachedManifests('.codebuddy/plugins/cache/quorindale', '.codebuddy-plugin/plugin.json'),
  ],
  qoder: [
    qoderRegistries('.qoder', '.qoder-cn'),
    manifest(`${INTEGRATIONS}/qoder/marketplace/quorindale-memory/.qoder-plugin/plugin.json`),
  ],
  codex: codexCache('.codex'),
  'mosk-cli': codexCache('.mosk'),
};

/**
 * The order of the sources decides, not the version: an integration record with 1.0.0 hides a
 * manifest further down the list with 1.2.0. Returns undefined if no source gives a version.
 */
export async function readLocalInstalledPluginMeta(
  agentId: AgentId,
  home: string,
): Promise<InstalledPluginMeta | undefined> {
  // The records of mosk-cn also count for mosk, but come after both of its own. The reverse
  // doesn't hold.
  const recordNames = agentId === 'mosk' ? ['mosk', 'mosk-cn'] : [agentId];
  const sources = [
    ...(agentId === 'claude-code' ? [claudeRegistry] : []),
    ...recordNames.flatMap((name) => [
      integrationRecord(`${INTEGRATIONS}/${name}/integration.json`),
      manifest(`${INTEGRATIONS}/${name}/plugin.json`),
    ]),
    ...OWN_SOURCES[agentId],
  ];
  for (const source of sources) {
    const plugin = await source(home);
    if (plugin) return plugin;
  }
  return undefined;
}

/**
 * Compares timestamps, not versions. An entry without a timestamp gets an empty one, which sorts
 * before other text, so a dated entry beats it. Of equal timestamps the first in the list stays.
 */
async function claudeRegistry(home: string): Promise<InstalledPluginMeta | undefined> {
  const registry = await readJson(join(home, '.claude/plugins/installed_plugins.json'));
  const installations = fieldsOf(registry?.content.plugins)['quorindale-memory@quorindale'];
  if (!Array.isArray(installations)) return undefined;
  return (
    installations
      .flatMap((each) => installation(fieldsOf(each), ''))
      // The latest installation is the active one, even if it was a downgrade.
      .reduce<InstalledPluginMeta | undefined>(
        (last, each) => (last && last.updatedAt >= each.updatedAt ? last : each),
        undefined,
      )
  );
}

function qoderRegistries(...roots: string[]): Source {
  return async (home) => {
    const found = await Promise.all(
      roots.map(async (root) => {
        const registry = await readJson(join(home, root, 'plugins/installed_plugins_v2.json'));
        if (!registry) return [];
        // The plug-ins may be under a plugins key or at the top level of the registry.
        const { plugins = registry.content } = registry.content;
        // An entry may be a single object or a list of them, and the first flatMap evens that out.
        // Entries without a time of their own take that of the registry file.
        return Object.entries(fieldsOf(plugins))
          .filter(([name]) => name.toLowerCase().includes('quorindale'))
          .flatMap(([, entry]) => entry)
          .flatMap((entry) => installation(fieldsOf(entry), registry.changedAt));
      }),
    );
    // The roots compete here, so the highest version wins whichever root it is in.
    return best(found.flat());
  };
}

function integrationRecord(path: string): Source {
  return async (home) => {
    const record = await readJson(join(home, path));
    if (!record) return undefined;
    const { content, changedAt } = record;
    // A blank version counts as missing, so pluginVersion gets its turn.
    const version = filledText(content, 'version') ?? filledText(content, 'pluginVersion');
    const updatedAt = textField(content, 'updatedAt') ?? textField(content, 'installedAt') ?? changedAt;
    return version ? { version, updatedAt } : undefined;
  };
}

function manifest(path: string): Source {
  return (home) => readManifest(join(home, path));
}

/**
 * The installed package comes first, since the package.json of the profile states only which range
 * was asked for.
 */
function dshProfile(profile: string): Source[] {
  return [
    manifest(`${profile}/node_modules/${DSH_PLUGIN}/package.json`),
    async (home) => {
      const file = await readJson(join(home, profile, 'package.json'));
      const range = textField(fieldsOf(file?.content.dependencies), DSH_PLUGIN);
      // The range ^1.4.2 becomes 1.4.2, while latest has no digits, becomes empty and gives no
      // version.
      const version = range?.replace(/^\D+/, '').trim();
      return file && version ? { version, updatedAt: file.changedAt } : undefined;
    },
  ];
}

/**
 * These are two sources rather than one, so a package.json counts only if no folder has a
 * plugin.json with a version, even if its own version is higher.
 */
function codexCache(root: string): Source[] {
  const cache = `${root}/plugins/cache/quorindale`;
  return [cachedManifests(cache, '.codex-plugin/plugin.json'), cachedManifests(cache, 'package.json')];
}

/** A cache has a folder for each plug-in, and may have one for each version in it. */
function cachedManifests(cacheRoot: string, manifestPath: string): Source {
  return async (home) => {
    const plugins = await foldersIn(join(home, cacheRoot));
    // Keeps the plug-in folder itself beside its subfolders, so that manifests at either level are
    // found. Folders without a usable manifest drop out before the comparison.
    const folders = await Promise.all(plugins.map(async (plugin) => [plugin, ...(await foldersIn(plugin))]));
    const manifests = await Promise.all(
      folders.flat().map((folder) => readManifest(join(folder, manifestPath))),
    );
    return best(manifests.filter((plugin) => plugin !== undefined));
  };
}

function mcpConfiguration(path: string): Source {
  return async (home) => {
    const file = await readJson(join(home, path));
    const versions = Object.values(fieldsOf(file?.content.mcpServers)).map(
      (server) =>
        parseSemver(textField(fieldsOf(fieldsOf(server).env), 'QUORINDALE_INTEGRATION_VERSION'))?.normalized,
    );
    const version = versions.find(Boolean);
    // The text search also covers a file that isn't valid JSON, or one that has the marker outside
    // a server's environment.
    return file && version ? { version, updatedAt: file.changedAt } : versionMarker(path)(home);
  };
}

function versionMarker(path: string): Source {
  return async (home) => {
    const file = await readText(join(home, path));
    const version = parseSemver(INTEGRATION_VERSION_RE.exec(file?.content ?? '')?.[1])?.normalized;
    return file && version ? { version, updatedAt: file.changedAt } : undefined;
  };
}

/**
 * The first script with a marker wins, in the order that entriesOf gives. Versions of different
 * scripts are not compared.
 */
function scripts(folder: string): Source {
  return async (home) => {
    for (const entry of await entriesOf(join(home, folder))) {
      if (!entry.isFile() || !/\.(mjs|cjs|js|sh|cmd)$/i.test(entry.name)) continue;
      // versionMarker adds the home directory itself, so it must get the relative path.
      const plugin = await versionMarker(join(folder, entry.name))(home);
      if (plugin) return plugin;
    }
    return undefined;
  };
}

/**
 * Picks the highest version, then the later timestamp. On a full tie the earlier element stays,
 * and an empty list gives undefined.
 */
function best(plugins: InstalledPluginMeta[]): InstalledPluginMeta | undefined {
  // The timestamp counts only if the versions compare as 0: 1.3.0 beats a more recent 1.2.0, but
  // of two entries with 1.2.0 the more recent one wins.
  const isBetter = (a: InstalledPluginMeta, b: InstalledPluginMeta) =>
    (compareSemver(a.version, b.version) || (a.updatedAt > b.updatedAt ? 1 : 0)) === 1;
  return plugins.reduce<InstalledPluginMeta | undefined>(
    (winner, each) => (winner && !isBetter(each, winner) ? winner : each),
    undefined,
  );
}

/** Parses a registry entry. Returns an empty list if it has no version. */
function installation(entry: Fields, changedAt: string): InstalledPluginMeta[] {
  const version = filledText(entry, 'version');
  const updatedAt = textField(entry, 'lastUpdated') ?? textField(entry, 'installedAt') ?? changedAt;
  // Returning a list lets the callers drop entries without a version through flatMap.
  return version ? [{ version, updatedAt }] : [];
}

async function readManifest(path: string): Promise<InstalledPluginMeta | undefined> {
  const file = await readJson(path);
  const version = file && filledText(file.content, 'version');
  return version ? { version, updatedAt: file.changedAt } : undefined;
}

/**
 * Content that isn't valid JSON is treated like a missing file.
 */
async function readJson(path: string): Promise<FoundFile<Fields> | undefined> {
  const file = await readText(path);
  try {
    return file && { ...file, content: fieldsOf(JSON.parse(file.content)) };
  } catch {
    return undefined;
  }
}

async function readText(path: string): Promise<FoundFile<string> | undefined> {
  try {
    // If either call fails the file is discarded, so content always comes with its time.
    const [content, { mtime }] = await Promise.all([readTextFile(path), stat(path)]);
    // ISO strings in UTC sort by time when compared as text, which best relies on.
    return { content, changedAt: mtime.toISOString() };
  } catch {
    return undefined;
  }
}

async function foldersIn(folder: string): Promise<string[]> {
  const entries = await entriesOf(folder);
  return entries.filter((entry) => entry.isDirectory()).map(({ name }) => join(folder, name));
}

/**
 * Blank text gives undefined too, so that ?? in the callers moves on to the next field.
 */
function filledText(fields: Fields, name: string): string | undefined {
  return textField(fields, name)?.trim() || undefined;
}
