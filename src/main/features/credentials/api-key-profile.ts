import type { ConnectionTestResult, HeaderEntry } from '@shared/connections';
import type { ConnectionProfile } from './connection-profile';
import { classifyProfileKind, normalizeBaseUrl } from './server-address';

export interface ApiKeyProfileInput {
  baseUrl: string;
  /** Empty keeps the key of the profile that is replaced. */
  apiKey: string;
  id?: string;
  name?: string;
  /** If absent, the headers already saved for this server are retained. */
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
  // The saved server and tunnel details are valid only while the URL is unchanged.
  const sameServer = existing?.baseUrl === baseUrl ? existing : undefined;
  const machineId = input.machineId?.trim() || existing?.machineId;
  const remoteOriginalUrl = input.remoteOriginalUrl?.trim();
  return {
    accountId: test?.accountId ?? sameServer?.accountId,
    agentId: input.agentId?.trim() || undefined,
    baseUrl,
    encryptedApiKey,
    extraHeaders: cleanHeaders(input.extraHeaders ?? sameServer?.extraHeaders ?? []),
    id: existing?.id ?? newId,
    kind,
    machineId,
    machineName: machineId && (input.machineName?.trim() || existing?.machineName),
    name: input.name?.trim() || existing?.name || defaultName(kind, baseUrl),
    remoteOriginalUrl: remoteOriginalUrl
      ? normalizeBaseUrl(remoteOriginalUrl)
      : sameServer?.remoteOriginalUrl,
    userId: test?.userId ?? sameServer?.userId,
    verifiedAt: test?.ok ? new Date().toISOString() : existing?.verifiedAt,
    viaSshTunnel: input.viaSshTunnel ?? sameServer?.viaSshTunnel ?? false,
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
