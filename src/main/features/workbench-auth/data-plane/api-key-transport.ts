import { httpFetch } from '@desktop-kit/services/http-client';
import type {
  CredentialsService,
  ResolvedApiKeyProfile,
} from '@main/features/credentials/credentials.service';
import { withHeadTimeout } from '@main/shared/head-timeout';
import type { Response } from 'undici';
import type { DataRequest } from './data-fetch';
import { resolveDataPlaneUrl } from './data-plane-url';
import { buildApiKeyDataPlaneHeaders } from './request-headers';

/** Longer than for the hosted service: a server of one's own may be slow. */
const READ_HEAD_LIMIT_MS = 60_000;

/** Sends a request to the server of an API-key connection, through its tunnel where it has one. */
export async function fetchWithApiKey(
  credentials: Pick<CredentialsService, 'resolveTransportBaseUrl'>,
  profile: ResolvedApiKeyProfile,
  path: string,
  { method, headers, body, signal, isStream }: DataRequest,
): Promise<Response> {
  const init = { method, body, signal, headers: buildApiKeyDataPlaneHeaders(profile, headers) };
  const isRead = method === 'GET' || method === 'HEAD';
  const send = (address: string) => {
    const url = resolveDataPlaneUrl(address, path);
    if (!isRead || isStream) return httpFetch(url, init);
    return withHeadTimeout(READ_HEAD_LIMIT_MS, signal, (limited) =>
      httpFetch(url, { ...init, signal: limited }),
    );
  };
  const baseUrl = await credentials.resolveTransportBaseUrl(profile);
  try {
    return await send(baseUrl);
  } catch (error) {
    if (!profile.viaSshTunnel || signal?.aborted || !(isRead || isRefusedConnection(error))) throw error;
    const failedPort = Number(new URL(baseUrl).port);
    const newUrl = await credentials.resolveTransportBaseUrl(profile, { forceReconnect: true, failedPort });
    return send(newUrl);
  }
}

/** No other failed write is sent again: it may have reached the server. */
const isRefusedConnection = (error: unknown) => (error as NodeJS.ErrnoException).code === 'ECONNREFUSED';
