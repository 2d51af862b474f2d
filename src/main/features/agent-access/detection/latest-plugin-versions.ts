/*
 * Looks up the latest published plug-in versions and keeps them for ten minutes.
 * LatestPluginVersions.get fetches two documents at once, each from the first origin that gives a
 * usable one, and merges them into a map from harness to version.
 * resolveLatestPluginVersionForAgent then picks the entry for an agent from that map without any
 * request.
 */
import { productSettings } from '@config/product.config';
import { httpFetch } from '@desktop-kit/services/http-client';
import { parseSemver } from '@shared/plugin-version';
import { type Fields, fieldsOf, isRecord, textField } from '@shared/untyped-input';
import type { AgentSpec } from '../agent-catalog';

/** The latest plug-in version of each harness. */
export type PluginVersions = ReadonlyMap<string, string>;

const { documentationOrigins } = productSettings(process.env);
const CHANNELS_METADATA_URLS = documentationOrigins.map(
  (origin) => `${origin}/dl/releases/latest/channels.json`,
);
const CLAUDE_MARKETPLACE_METADATA_URLS = documentationOrigins.map(
  (origin) => `${origin}/dl/plugins/claude/marketplace.json`,
);

/**
 * Applies to each request, so with two origins one document can take up to 5 seconds.
 */
const METADATA_FETCH_TIMEOUT_MS = 2500;
const KEPT_MS = 10 * 60_000;

/** Fetches and caches the latest versions. After a failure the last known ones are used. */
export class LatestPluginVersions {
  /**
   * Makes the first call fetch. With 0 it would count as fresh during the first ten minutes of
   * performance.now().
   */
  #checkedAt = Number.NEGATIVE_INFINITY;
  #versions: PluginVersions = new Map();

  async get(forceRefresh: boolean): Promise<PluginVersions> {
    if (process.env.KX_DESKTOP_DISABLE_PLUGIN_VERSION_CHECK === '1') return new Map();
    const now = performance.now();
    if (forceRefresh || now - this.#checkedAt >= KEPT_MS) {
      const versions = await fetchLatestPluginVersions();
      this.#versions = versions ?? this.#versions;
      // Set after a failure too, so the next attempt waits ten minutes unless a refresh is forced.
      this.#checkedAt = now;
    }
    return this.#versions;
  }
}

/**
 * The harnesses are tried in the order in which the agent lists them, and the first with a known
 * version decides.
 */
export function resolveLatestPluginVersionForAgent(
  spec: Pick<AgentSpec, 'id' | 'installerHarness'>,
  versions: PluginVersions,
): string | undefined {
  return resolvePluginChannelHarnesses(spec)
    .map((harness) => versions.get(harness))
    .find((version) => version !== undefined);
}

/** Returns null when no host responds. */
async function fetchLatestPluginVersions(): Promise<PluginVersions | null> {
  const [channels, marketplace] = await Promise.all([
    fetchJsonWithFallback(CHANNELS_METADATA_URLS),
    fetchJsonWithFallback(CLAUDE_MARKETPLACE_METADATA_URLS),
  ]);
  // One document is enough. The result then replaces the old map as a whole, without the versions
  // of the missing document.
  if (!channels && !marketplace) return null;

  const versions = new Map<string, string>();
  // A release without a parsable version adds no entry, so its agent has no known latest version.
  const add = (harness: string, release: unknown, field: string) => {
    const version = parseSemver(textField(fieldsOf(release), field));
    if (version) versions.set(harness, version.normalized);
  };
  for (const [harness, release] of Object.entries(fieldsOf(channels?.harnesses))) {
    add(harness, release, 'plugin_version');
  }
  // The marketplace is only a fallback for claude, so a version from the channels takes
  // precedence.
  if (!versions.has('claude') && Array.isArray(marketplace?.plugins)) {
    const { plugins } = marketplace;
    add('claude', plugins.find((plugin) => plugin?.name === 'quorindale-memory') ?? plugins[0], 'version');
  }
  return versions;
}

/** Returns the first JSON object that one of the addresses gives. */
async function fetchJsonWithFallback(urls: readonly string[]): Promise<Fields | null> {
  for (const url of urls) {
    try {
      const response = await httpFetch(url, {
        headers: { 'user-agent': 'quorindale-desktop' },
        // The timeout also covers a response that stalls half way.
        signal: AbortSignal.timeout(METADATA_FETCH_TIMEOUT_MS),
      });
      const body: unknown = await response.json();
      // An error status with a JSON body doesn't count, nor does an array or a plain value, so the
      // next origin is asked.
      if (response.ok && isRecord(body)) return body;
    } catch {
      // Try the next mirror.
    }
  }
  return null;
}

/** Several agents share a plug-in, and some have none. */
function resolvePluginChannelHarnesses({
  id,
  installerHarness = id,
}: Pick<AgentSpec, 'id' | 'installerHarness'>) {
  if (id === 'quorindale-cli' || id === 'hollowmere') return [];
  return installerHarness.split(',').map((harness) => (harness === 'dsh-desktop' ? 'dsh' : harness));
}
