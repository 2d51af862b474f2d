import { httpFetch } from '@desktop-kit/services/http-client';
import { isLoopbackBaseUrl } from '@main/features/credentials/server-address';
import { normalizeSyncBaseUrl } from '@main/features/workbench-auth/sync-target';
import { noResponse, readServerResult, type ServerResult } from '@main/shared/server-result';
import type { SyncTarget } from '@shared/connections';
import type { ArchiveImpactSource } from '@shared/hollowmere';
import type { RemoteMachine } from '@shared/machines';
import { trimTrailingSlashes } from '@shared/slash-paths';
import { fieldsOf, isRecord, textField } from '@shared/untyped-input';
import { safeParseJsonObject } from '../../parsers/shared/json-text';
import type { Look } from '../../server/archives';
import { type KxCliEndpoint, parseKxCliRaw, type ReadMachineFile } from '../../server/kxcli-endpoint';

/** A server that may hold the harness's archives, with a function to query it. */
export interface ArchiveServer {
  source: ArchiveImpactSource;
  /** Identifies the server in cache keys. */
  sourceKey: string;
  /** For display only. */
  sourceUrl?: string;
  look: Look;
}

/** The servers to search for archives, in order of preference. */
export interface ArchivePlaces {
  /** The connected server. */
  workspace?: { target: SyncTarget; look: Look };
  /** From the configuration of the harness's own instance, and from that of its machine. */
  instance?: KxCliEndpoint;
  machine?: KxCliEndpoint;
  /** The machine of the harness, or null for this one. */
  remote: RemoteMachine | null;
}

const HARNESS_CONFIG_PATH = '~/.kx-hollowmere/config.json';
const DIRECT_READ_TIMEOUT_MS = 2500;

/** Reads from the harness's configuration which server an instance writes to. */
export async function readHollowmereInstanceKxConfig(
  instanceName: string,
  readFile: ReadMachineFile,
): Promise<KxCliEndpoint | undefined> {
  const { agents } = safeParseJsonObject((await readFile(HARNESS_CONFIG_PATH)) ?? '');
  const agent = Array.isArray(agents) && agents.filter(isRecord).find(({ id }) => id === instanceName);
  const path = textField(fieldsOf(agent), 'kxConfig')?.trim();
  return path ? parseKxCliRaw((await readFile(path)) ?? '') : undefined;
}

/** Returns each server once, even if several configurations name it. */
export function archiveServersOf({ workspace, instance, machine, remote }: ArchivePlaces): ArchiveServer[] {
  const servers: ArchiveServer[] = [];
  const addresses = new Set<string>();
  const add = (source: ArchiveImpactSource, url: string | undefined, look: Look, sourceKey?: string) => {
    const address = normalizeSyncBaseUrl(url);
    if (addresses.has(address)) return;
    if (address) addresses.add(address);
    servers.push({
      source,
      sourceKey: sourceKey || `${source}:${address}`,
      sourceUrl: sanitizeEndpointUrl(url),
      look,
    });
  };
  if (workspace) {
    const { target, look } = workspace;
    add('workspace', target.baseUrl, look, target.targetKey);
  }
  const endpoints = [
    ['hollowmere-config', instance],
    ['local-kxcli', machine],
  ] as const;
  for (const [source, endpoint] of endpoints) {
    const url = endpoint?.url?.trim();
    if (!url || !isDirectFetchAllowed(url, remote)) continue;
    add(source, url, (path) => fetchJsonViaDirectKx(url, endpoint?.apiKey?.trim(), path));
  }
  return servers;
}

/** "localhost" in a remote machine's configuration is that machine, not this one. */
function isDirectFetchAllowed(url: string, remote: RemoteMachine | null): boolean {
  return /^https?:\/\//i.test(url) && URL.canParse(url) && !(remote && isLoopbackBaseUrl(url));
}

/** Strips the path, query and credentials from a URL. */
function sanitizeEndpointUrl(rawUrl: string | undefined): string | undefined {
  if (!rawUrl) return undefined;
  if (!URL.canParse(rawUrl)) return trimTrailingSlashes(rawUrl);
  const { protocol, host } = new URL(rawUrl);
  return `${protocol}//${host}`;
}

async function fetchJsonViaDirectKx(
  url: string,
  apiKey: string | undefined,
  path: string,
): Promise<ServerResult> {
  try {
    const response = await httpFetch(trimTrailingSlashes(url) + path, {
      headers: { Accept: 'application/json', ...(apiKey && { 'X-API-Key': apiKey }) },
      signal: AbortSignal.timeout(DIRECT_READ_TIMEOUT_MS),
    });
    return readServerResult({ status: response.status, bodyText: await response.text() });
  } catch (error) {
    return noResponse(error);
  }
}
