import { renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

/** Opens a file in a new page. */
async function openFile() {
  vi.resetModules();
  const { usePageGuard } = await import('./use-page-guard');
  return renderHook(() => usePageGuard('halvet://a.md', true)).result.current;
}

test.each([
  ['the page ended is distrusted', () => {}, true],
  // The application's end takes the session's storage along.
  ['the application was quit is not', () => sessionStorage.clear(), false],
])('a file that was opening when %s', async (_, end, isDistrusted) => {
  localStorage.clear();
  sessionStorage.clear();
  await openFile();
  end();
  expect(await openFile()).toMatchObject({ isDistrusted });
});
