import { httpFetch } from '@desktop-kit/services/http-client';
import type {
  CredentialsService,
  ResolvedApiKeyProfile,
} from '@main/features/credentials/credentials.service';
import type { Response } from 'undici';
import type { DataRequest } from './data-fetch';
import { resolveDataPlaneUrl } from './data-plane-url';
import { buildApiKeyDataPlaneHeaders } from './request-headers';

/** Sends a request to the server of an API-key connection, through its tunnel where it has one. */
export async function fetchWithApiKey(
  credentials: Pick<CredentialsService, 'resolveTransportBaseUrl'>,
  profile: ResolvedApiKeyProfile,
  path: string,
  { method, headers, body, signal }: DataRequest,
): Promise<Response> {
  const init = { method, body, signal, headers: buildApiKeyDataPlaneHeaders(profile, headers) };
  const baseUrl = await credentials.resolveTransportBaseUrl(profile);
  try {
    return await httpFetch(resolveDataPlaneUrl(baseUrl, path), init);
  } catch (error) {
    if (!profile.viaSshTunnel || signal?.aborted || !canBeSentAgain(method, error)) throw error;
    const failedPort = Number(new URL(baseUrl).port);
    const newUrl = await credentials.resolveTransportBaseUrl(profile, { forceReconnect: true, failedPort });
    return httpFetch(resolveDataPlaneUrl(newUrl, path), init);
  }
}

/** Don't retry a write that may have reached the server. */
function canBeSentAgain(method: string, error: unknown): boolean {
  return method === 'GET' || method === 'HEAD' || (error as NodeJS.ErrnoException).code === 'ECONNREFUSED';
}
