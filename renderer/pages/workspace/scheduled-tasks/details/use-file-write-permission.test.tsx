import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { CompilationSourceContext } from '../frame/compilation-source-context';
import type { CompilationSource } from '../model/compile-data-source';
import { useFileWritePermission } from './use-file-write-permission';

test('a permission holds only until it is read again, and a failed read grants none', async () => {
  const granted = { uri: 'halvet://resources/a.md', isRead: false, canWrite: true };
  const fileInfo = vi.fn().mockResolvedValue(granted);
  const context = { source: { fileInfo } as unknown as CompilationSource, scopeKey: [] };
  const queries = new QueryClient();
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queries}>
      <CompilationSourceContext value={context}>{children}</CompilationSourceContext>
    </QueryClientProvider>
  );
  const { result } = renderHook(() => useFileWritePermission({ scope: {}, uri: granted.uri }), { wrapper });
  await waitFor(() => expect(result.current.isCurrentWritable()).toBe(true));

  const before = result.current;
  let answer = (_: unknown) => {};
  fileInfo.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  act(() => before.retry());
  await waitFor(() => expect(result.current.isFetching).toBe(true));
  answer(granted);
  await waitFor(() => expect(result.current.isFetching).toBe(false));
  expect([before.isCurrentWritable(), result.current.isCurrentWritable()]).toEqual([false, true]);

  fileInfo.mockRejectedValue(new Error('down'));
  act(() => result.current.retry());
  await waitFor(() => expect(result.current.error?.message).toBe('down'));
  expect(result.current.canWrite).toBe(false);
});
