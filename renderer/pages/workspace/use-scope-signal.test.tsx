/*
 * Gives the hook one scope, then another, then unmounts it, and compares the two signals: the
 * first is aborted, the second stays open.
 */
import { renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { useScopeSignal } from './use-scope-signal';

test('A change of scope aborts the earlier signal, while unmounting lets the last saves finish', () => {
  const { result, rerender, unmount } = renderHook(useScopeSignal, { initialProps: 'first' });
  const first = result.current;
  rerender('second');
  unmount();
  expect([first.aborted, result.current.aborted]).toEqual([true, false]);
});
