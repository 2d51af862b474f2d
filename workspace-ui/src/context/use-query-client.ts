import { QueryClient, QueryClientContext } from '@tanstack/react-query';
import { useContext, useRef } from 'react';

/** Returns the given cache, else the nearest provider's, else one of the component's own. */
export function useQueryClientOrDefault(given?: QueryClient): QueryClient {
  const enclosing = useContext(QueryClientContext);
  const own = useRef<QueryClient>(undefined);
  if (given ?? enclosing) return (given ?? enclosing)!;
  own.current ??= new QueryClient();
  return own.current;
}
