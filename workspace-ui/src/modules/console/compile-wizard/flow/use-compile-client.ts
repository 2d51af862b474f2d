import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { useClient, useClientOrDefault } from '@workspace-ui/context/use-client';

/** Returns the client for the wizard's checks, or nothing when a host's own bot runs without a known server. */
export function useCompileClient(customChat: boolean, options: RequestOptions = {}): KxClient | undefined {
  const hasProvider = useClient('local') !== undefined;
  const client = useClientOrDefault();
  const { baseURL, apiKey, accountId, userId, resourceId } = options;
  const namesServer = [baseURL, apiKey, accountId, userId, resourceId].some(Boolean);
  return hasProvider || !customChat || namesServer ? client : undefined;
}
