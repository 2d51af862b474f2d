import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { useClient, useClientOrDefault } from '@workspace-ui/context/use-client';
import { useRequestOptions } from '@workspace-ui/context/use-request-options';
import { useMemo } from 'react';
import { createHalvetBotService } from './create-halvet-bot-service';

/** Returns the built-in service. Its failures raise no request notices: the conversation shows them itself. */
export function useHalvetBotService(
  requestOptions: RequestOptions | undefined,
  scopeKey: string | undefined,
) {
  const hasProvider = useClient('local') !== undefined;
  const client = useClientOrDefault();
  const options = useRequestOptions(requestOptions);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new service resets everything built on it
  const service = useMemo(() => createHalvetBotService(client, options), [client, options, scopeKey]);
  return { service, signal: options.signal, hasProvider };
}
