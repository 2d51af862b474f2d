import { act, renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { useOpenWhenCreated } from './use-open-when-created';

test.each([
  ['after another import was shown', 'first', ['first', 'second']],
  ['after the user has gone elsewhere', 'notes', ['first']],
])('an import that ends %s', async (_, movedTo, expected) => {
  const open = vi.fn();
  const connectionRef = { current: { waitForImported: async () => true } };
  const { result, rerender } = renderHook(
    ({ uri }) =>
      useOpenWhenCreated({
        connectionRef,
        scopeSignal: new AbortController().signal,
        placeKey: 'workspace',
        uri,
        open,
      }),
    { initialProps: { uri: 'start' } },
  );
  // Both imports were started here.
  const show = result.current;
  await act(() => show('first'));
  rerender({ uri: movedTo });
  await act(() => show('second'));
  expect(open.mock.calls.flat()).toEqual(expected);
});
