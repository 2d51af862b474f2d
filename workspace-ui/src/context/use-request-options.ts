import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { useMemo } from 'react';
import { useRequestSignal } from './provider-context';

/** Returns options that keep their identity while their values do. The signal defaults to the provider's. */
export function useRequestOptions(given: RequestOptions = {}): RequestOptions {
  const providerSignal = useRequestSignal();
  const { baseURL, apiKey, accountId, userId, resourceId, signal = providerSignal } = given;
  return useMemo(
    () => ({ baseURL, apiKey, accountId, userId, resourceId, signal }),
    [baseURL, apiKey, accountId, userId, resourceId, signal],
  );
}
