import { act, renderHook, waitFor } from '@testing-library/react';
import { providerWrapper } from '@workspace-ui/testing/render-in-provider';
import { refusal, scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { usePrincipalDirectory } from './use-principal-directory';

const REQUEST_OPTIONS = { accountId: 'acme' };

test('the next page of users joins those listed, and a retry reads the page that failed', async () => {
  const { fetch, requests } = scriptedClient(({ query: { page } }) =>
    requests.length === 2 ? refusal(503, 'UNAVAILABLE') : { users: [{ user_id: `user-${page}` }], total: 60 },
  );
  const { result } = renderHook(() => usePrincipalDirectory('user', '', REQUEST_OPTIONS, undefined), {
    wrapper: providerWrapper({ fetch }),
  });
  const settled = (principals: string[]) =>
    waitFor(() => expect(result.current).toMatchObject({ loading: false, principals }));
  await settled(['user:user-1']);
  act(() => void result.current.loadNext());
  await waitFor(() => expect(result.current.error).toBeDefined());
  act(() => void result.current.loadNext());
  await settled(['user:user-1', 'user:user-2']);
  expect(requests.map(({ query }) => query.page)).toEqual(['1', '2', '2']);
});
