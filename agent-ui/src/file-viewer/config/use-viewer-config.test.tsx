/*
 * Checks that the viewer configuration takes prefix and theme from the host's context while
 * `resolvedTheme` still follows the document.
 */
import { act, renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, expect, test } from 'vitest';
import { useViewerConfig, ViewerConfigContext } from './use-viewer-config';

// The document is shared between tests, so the attribute must not remain.
afterEach(() => document.documentElement.removeAttribute('data-theme'));

test("a host's prefix and theme win, while the application's theme is still followed", async () => {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <ViewerConfigContext value={{ prefixCls: 'custom', theme: 'light' }}>{children}</ViewerConfigContext>
  );
  const { result } = renderHook(useViewerConfig, { wrapper });
  expect(result.current.getPrefixCls('file-viewer')).toBe('custom-file-viewer');

  // Mutation observers report asynchronously, hence the async `act` and the waiting assertion
  // after it.
  await act(async () => document.documentElement.setAttribute('data-theme', 'dark'));
  await waitFor(() => expect(result.current).toMatchObject({ theme: 'light', resolvedTheme: 'dark' }));
});
