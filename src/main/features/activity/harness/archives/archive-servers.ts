import { httpFetch } from '@desktop-kit/services/http-client';
import { readText } from '@desktop-kit/services/response-body';
import { isLoopbackBaseUrl } from '@main/features/credentials/server-address';
import type { RemoteMachineService } from '@main/features/remote-machine/remote-machine.service';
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

export type MachineTunnels = Pick<RemoteMachineService, 'ensureHttpTunnel'>;

const HARNESS_CONFIG_PATH = '~/.kx-hollowmere/config.json';
const DIRECT_READ_TIMEOUT_MS = 2500;
const TUNNEL_TIMEOUT_MS = 8000;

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
export function archiveServersOf(
  { workspace, instance, machine, remote }: ArchivePlaces,
  tunnels: MachineTunnels | undefined,
): ArchiveServer[] {
  const servers = new Map<string, ArchiveServer>();
  if (workspace) {
    const { baseUrl, targetKey } = workspace.target;
    const sourceUrl = sanitizeEndpointUrl(baseUrl);
    const server: ArchiveServer = {
      source: 'workspace',
      sourceKey: targetKey,
      sourceUrl,
      look: workspace.look,
    };
    servers.set(normalizeSyncBaseUrl(baseUrl), server);
  }
  const endpoints = [
    ['hollowmere-config', instance],
    ['local-kxcli', machine],
  ] as const;
  for (const [source, endpoint] of endpoints) {
    const url = endpoint?.url?.trim();
    if (!url || !/^https?:\/\//i.test(url) || !URL.canParse(url)) continue;
    const host = remote && isMeantFromMachine(url) ? remote : null;
    const address = (host ? `${host.id}:` : '') + normalizeSyncBaseUrl(url);
    if (servers.has(address)) continue;
    const look: Look = async (path) => {
      const tunnel = host && (await tunnels?.ensureHttpTunnel(host, url, { timeoutMs: TUNNEL_TIMEOUT_MS }));
      if (host && !tunnel?.ok) return noResponse(new Error(tunnel?.error));
      return fetchJson(tunnel?.ok ? tunnel.localBaseUrl : url, endpoint?.apiKey?.trim(), path);
    };
    servers.set(address, {
      source,
      sourceKey: `${source}:${address}`,
      sourceUrl: sanitizeEndpointUrl(url),
      look,
    });
  }
  return [...servers.values()];
}

/**
 * Whether a remote machine's configuration names a server in that machine's own terms. "localhost" is the machine
 * itself, and a name in its network may belong to somebody else here, who would get the key over plain http.
 */
function isMeantFromMachine(url: string): boolean {
  return !/^https:/i.test(url) || isLoopbackBaseUrl(url);
}

/** Strips the path, query and credentials from a URL. */
function sanitizeEndpointUrl(rawUrl: string | undefined): string | undefined {
  if (!rawUrl) return undefined;
  if (!URL.canParse(rawUrl)) return trimTrailingSlashes(rawUrl);
  const { protocol, host } = new URL(rawUrl);
  return `${protocol}//${host}`;
}

async function fetchJson(url: string, apiKey: string | undefined, path: string): Promise<ServerResult> {
  try {
    const response = await httpFetch(trimTrailingSlashes(url) + path, {
      headers: { Accept: 'application/json', ...(apiKey && { 'X-API-Key': apiKey }) },
      signal: AbortSignal.timeout(DIRECT_READ_TIMEOUT_MS),
    });
    return readServerResult({ status: response.status, bodyText: await readText(response) });
  } catch (error) {
    return noResponse(error);
  }
}
