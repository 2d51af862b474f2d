import { QueryClient } from '@tanstack/react-query';
import { cleanup, render } from '@testing-library/react';
import { QuorindaleProvider, type QuorindaleProviderProps } from '@workspace-ui/provider/quorindale-provider';
import type { ReactNode } from 'react';
import { onTestFinished } from 'vitest';

type ProviderOptions = Omit<QuorindaleProviderProps, 'children'>;

/** Returns a `wrapper` for `render` or `renderHook` with an empty query cache. The tree unmounts with the test. */
export function providerWrapper(options: ProviderOptions = {}) {
  const queryClient = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  onTestFinished(cleanup);
  return ({ children }: { children: ReactNode }) => (
    <QuorindaleProvider queryClient={queryClient} {...options}>
      {children}
    </QuorindaleProvider>
  );
}

/** Renders a component as the workspace page would. Pass `fetch` to play the server. */
export const renderInProvider = (view: ReactNode, options?: ProviderOptions) =>
  render(view, { wrapper: providerWrapper(options) });
