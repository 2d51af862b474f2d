import { NoticesProvider } from '@renderer/components/actions/notices';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { ConfigProvider } from 'antd';
import type { ReactNode } from 'react';

/** Returns a `wrapper` for `render` with the providers that the application puts around its pages. */
export function applicationWrapper(queries = new QueryClient()) {
  return ({ children }: { children: ReactNode }) => (
    <ConfigProvider button={{ autoInsertSpace: false }}>
      <QueryClientProvider client={queries}>
        <NoticesProvider>{children}</NoticesProvider>
      </QueryClientProvider>
    </ConfigProvider>
  );
}
