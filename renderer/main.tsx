import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import type { ErrorInfo } from 'react';
import { createRoot } from 'react-dom/client';
import { App } from './app';
import { loadWorkspaceBody, loadWorkspaceConnection } from './pages/load-pages';
import { installClipboardBridge } from './platform/clipboard/clipboard-writer';
import { RendererTelemetry } from './platform/telemetry/renderer-telemetry';
import { keepFocusIn } from './shell/focus-keeper';

function rendererBootstrap(): void {
  installClipboardBridge();
  RendererTelemetry.init();
  // Don't pause requests while the browser is offline: the server may be on this machine.
  const networkMode = 'always';
  const queries = new QueryClient({
    defaultOptions: {
      queries: { networkMode, refetchOnWindowFocus: false, retry: 1 },
      mutations: { networkMode },
    },
  });
  const root = document.getElementById('root')!;
  keepFocusIn(root);
  createRoot(root, { onCaughtError: reportCaughtError }).render(
    <QueryClientProvider client={queries}>
      <App />
    </QueryClientProvider>,
  );
  // A failure is reported later, when the page requests them.
  Promise.all([loadWorkspaceConnection(), loadWorkspaceBody()]).catch(() => {});
}

/** Replaces React's own handler, which only logs. Monitoring hears of uncaught errors by itself. */
function reportCaughtError(error: unknown, { componentStack }: ErrorInfo): void {
  console.error(error);
  RendererTelemetry.captureException(error, { componentStack });
}

rendererBootstrap();
