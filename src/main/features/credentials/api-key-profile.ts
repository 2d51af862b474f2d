import type { ConnectionTestResult, HeaderEntry } from '@shared/connections';
import { type ConnectionProfile, withAddress } from './connection-profile';
import { classifyProfileKind, normalizeBaseUrl } from './server-address';

export interface ApiKeyProfileInput {
  baseUrl: string;
  /** Empty keeps the key of the profile that is replaced. */
  apiKey: string;
  id?: string;
  name?: string;
  /** If absent, the headers already saved for this server are retained, and so is the agent id. */
  extraHeaders?: HeaderEntry[];
  agentId?: string;
  machineId?: string;
  machineName?: string;
  remoteOriginalUrl?: string;
  viaSshTunnel?: boolean;
  activate?: boolean;
}

/** Builds the stored record of an API-key connection, merged over the one it replaces, if any. */
export function buildApiKeyProfile(
  input: ApiKeyProfileInput,
  encryptedApiKey: string,
  newId: string,
  existing?: ConnectionProfile,
  test?: ConnectionTestResult,
): ConnectionProfile {
  const baseUrl = normalizeBaseUrl(input.baseUrl);
  const kind = classifyProfileKind(baseUrl);
  const saved = existing && withAddress(existing, baseUrl);
  const machineId = input.machineId?.trim() || existing?.machineId;
  const remoteOriginalUrl = input.remoteOriginalUrl?.trim();
  return {
    accountId: test?.accountId ?? saved?.accountId,
    agentId: input.agentId?.trim() || saved?.agentId,
    baseUrl,
    encryptedApiKey,
    extraHeaders: cleanHeaders(input.extraHeaders ?? saved?.extraHeaders ?? []),
    id: existing?.id ?? newId,
    kind,
    machineId,
    machineName: machineId && (input.machineName?.trim() || existing?.machineName),
    name: input.name?.trim() || existing?.name || defaultName(kind, baseUrl),
    remoteOriginalUrl: remoteOriginalUrl ? normalizeBaseUrl(remoteOriginalUrl) : saved?.remoteOriginalUrl,
    userId: test?.userId ?? saved?.userId,
    verifiedAt: test?.ok ? new Date().toISOString() : existing?.verifiedAt,
    viaSshTunnel: input.viaSshTunnel ?? saved?.viaSshTunnel ?? false,
  };
}

function cleanHeaders(headers: readonly HeaderEntry[]): HeaderEntry[] {
  return headers
    .map(({ key, value }) => ({ key: key.trim(), value: value.trim() }))
    .filter(({ key }) => key !== '');
}

function defaultName(kind: ConnectionProfile['kind'], baseUrl: string): string {
  return kind === 'hosted-apikey' ? 'Grastow托管 API Key' : `自托管服务 (${new URL(baseUrl).host})`;
}
