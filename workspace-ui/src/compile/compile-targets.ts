import { isPlainObject, numberOrNothing, textOrNothing } from '@ui-base/records/plain-object';
import { isExampleSkillUri, isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { readCompileRegistry } from '@workspace-ui/server/compile-configurations';
import { canonicalUri, findCompileTarget, type ResourceTags } from '@workspace-ui/server/files';

/** An entry of the server's registry of compile configurations. */
export interface CompileTargetEntry {
  /** The output directory. */
  to: string;
  compile_name?: string;
  skill?: string;
  conflicts_num?: number;
}

export interface CompileTargetRegistry {
  targets: CompileTargetEntry[];
  /** False for older servers, whose configurations have no names. */
  named: boolean;
}

const PAGE_SIZE = 100;
const COMPILE_AREA = /^halvet:\/\/(?:system|user\/[^/]+|~)\/(?:peers\/[^/]+\/)?compile\//i;

/** Lists the configurations whose output directory is the URI, lies inside it or contains it. */
export async function listCompileTargets(
  client: KxClient,
  uri: string,
  options?: RequestOptions,
): Promise<CompileTargetRegistry> {
  const canonical = await canonicalUri(client, uri, options);
  const concernsUri = ({ to }: CompileTargetEntry) =>
    isSameOrDescendant(to, canonical) || isSameOrDescendant(canonical, to);
  const registry: CompileTargetRegistry = { targets: [], named: false };
  const usedCursors = new Set<string>();
  let cursor: string | undefined;
  do {
    const page = await readCompileRegistry(client, { limit: PAGE_SIZE, cursor }, options);
    registry.named ||= page.named;
    registry.targets.push(...page.entries.flatMap(parseEntry).filter(concernsUri));
    cursor = page.nextCursor;
    if (cursor && usedCursors.has(cursor)) throw new Error('Compile target cursor did not advance');
    if (cursor) usedCursors.add(cursor);
  } while (cursor);
  return registry;
}

/** Servers with named configurations tag their output directories, so the tag decides there. */
export async function compileTargetsForUri(
  client: KxClient,
  uri: string,
  options?: RequestOptions,
): Promise<CompileTargetEntry[]> {
  const { targets, named } = await listCompileTargets(client, uri, options);
  if (!named) return targets;
  const tagged = await findCompileTarget(client, uri, options);
  return tagged ? [{ to: tagged.uri }] : [];
}

/** Whether the path alone marks a URI as compile output. Undefined when it doesn't tell. */
function isCompileAreaUri(uri: string): boolean | undefined {
  if (isExampleSkillUri(uri)) return false;
  return COMPILE_AREA.test(uri) ? true : undefined;
}

/** Whether a file is the output of a compile task. `loadTags` saves a request when the caller has made it. */
export async function isWikiFile(
  client: KxClient,
  uri: string,
  options?: RequestOptions,
  loadTags?: () => Promise<ResourceTags | undefined> | undefined,
): Promise<boolean> {
  const byGivenPath = isCompileAreaUri(uri);
  if (byGivenPath !== undefined) return byGivenPath;

  const knownTags = await loadTags?.();
  const canonical = knownTags?.uri ?? (await canonicalUri(client, uri, options));
  const byCanonicalPath = isCompileAreaUri(canonical);
  if (byCanonicalPath !== undefined) return byCanonicalPath;

  if (await findCompileTarget(client, canonical, options, knownTags)) return true;
  const { targets, named } = await listCompileTargets(client, canonical, options);
  return !named && targets.some(({ to }) => isSameOrDescendant(canonical, to));
}

function parseEntry(entry: unknown): CompileTargetEntry[] {
  if (!isPlainObject(entry) || typeof entry.to !== 'string') return [];
  if (entry.compile_type === 'memory' || entry.skill === 'memory' || entry.initialized === false) return [];
  return [
    {
      to: entry.to,
      compile_name: textOrNothing(entry.compile_name),
      skill: textOrNothing(entry.skill),
      conflicts_num: numberOrNothing(entry.conflicts_num),
    },
  ];
}
