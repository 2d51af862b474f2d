import { focusManager, QueryClient, QueryClientContext } from '@tanstack/react-query';
import { useContext, useRef } from 'react';

/** The cache given, else the nearest one, else one of the component's own. */
export function useQueryClientOrDefault(given?: QueryClient): QueryClient {
  const enclosing = useContext(QueryClientContext);
  const own = useRef<QueryClient>(undefined);
  if (given ?? enclosing) return (given ?? enclosing)!;
  own.current ??= new QueryClient();
  return own.current;
}

/** By itself the cache refreshes only when a hidden page shows again. A window that loses the focus goes on. */
export function refreshQueriesOnFocus(): void {
  focusManager.setEventListener((onFocus) => {
    const listener = () => onFocus();
    window.addEventListener('focus', listener);
    document.addEventListener('visibilitychange', listener);
    return () => {
      window.removeEventListener('focus', listener);
      document.removeEventListener('visibilitychange', listener);
    };
  });
}
