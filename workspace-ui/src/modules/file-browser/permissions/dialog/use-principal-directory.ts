import { toError } from '@shared/thrown-values';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { withSignal } from '@workspace-ui/client/request-options';
import { useRequestIdentity } from '@workspace-ui/context/provider-context';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { useEffect, useMemo, useState } from 'react';
import type { AclOptions, PrincipalType } from '../acl-options';
import { listAccountPrincipals } from '../acl-requests';

interface DirectoryState {
  search: object;
  principals: string[];
  loadedPages: number;
  hasMore: boolean;
  loading: boolean;
  error?: Error;
}

const DEBOUNCE_MS = 200;

/** Lists the users or groups for a keyword, page by page. Another keyword or type starts again at the first page. */
export function usePrincipalDirectory(
  type: PrincipalType,
  keyword: string,
  requestOptions: RequestOptions,
  hostLister: AclOptions['listPrincipals'],
) {
  const client = useClientOrDefault();
  const { accountId } = useRequestIdentity(requestOptions);
  const search = useMemo(
    () => ({ type, keyword, client, requestOptions, accountId, hostLister }),
    [type, keyword, client, requestOptions, accountId, hostLister],
  );
  const initial = useMemo<DirectoryState>(
    () => ({ search, principals: [], loadedPages: 0, hasMore: false, loading: true }),
    [search],
  );
  const [stored, setState] = useState(initial);
  const state = stored.search === search ? stored : initial;

  useEffect(() => {
    if (!state.loading) return;
    const controller = new AbortController();
    const context = {
      client: search.client,
      requestOptions: withSignal(search.requestOptions, controller.signal),
    };
    const request = { type: search.type, keyword: search.keyword, page: state.loadedPages + 1 };
    const finish = (changes: Partial<DirectoryState>) => {
      if (!context.requestOptions.signal.aborted) setState({ ...state, ...changes, loading: false });
    };
    const timer = setTimeout(async () => {
      try {
        const page = await (search.hostLister?.(request, context) ??
          listAccountPrincipals(request, context, search.accountId));
        const principals = [...new Set([...state.principals, ...page.principals])];
        finish({ principals, hasMore: page.hasMore, loadedPages: request.page });
      } catch (error) {
        finish({ error: toError(error) });
      }
    }, DEBOUNCE_MS);
    return () => {
      clearTimeout(timer);
      controller.abort();
    };
  }, [search, state]);

  const { principals, hasMore, loading, error } = state;
  /** Loads the next page, which after a failure is the one that failed. */
  const loadNext = () => loading || setState({ ...state, loading: true, error: undefined });
  return { principals, hasMore, loading, error, loadNext };
}
