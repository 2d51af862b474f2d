/*
 * Tests the picker in target mode on top of a fake compilation, with the real hooks for browsing
 * directories and checking a selection in between. One test follows a choice through a check that
 * is still running when the user confirms again and escapes. The other makes the root listing fail
 * and retries it. Each test replaces just the source call it is about and finds the dialog's parts
 * by their visible text.
 */
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import type { CompilationSource } from '../../model/compile-data-source';
import { useCompileDirectoryBrowser } from '../directories/use-compile-directory-browser';
import { useCompileSelectionCheck } from '../selection/use-compile-selection-check';
import { entry, fakeCompilation, SCOPE } from '../testing/fake-compilation';
import { CompilePicker } from './compile-picker';
import type { CompilePickerProps } from './compile-picker-props';

/**
 * A component of its own, because the hooks that supply the tree and the check must run during a
 * render, inside the wrapper that `render` is given.
 */
const TargetPicker = ({ onConfirm, onCancel }: Pick<CompilePickerProps, 'onConfirm' | 'onCancel'>) => (
  <CompilePicker
    mode="target"
    value={[entry('halvet://resources')]}
    tree={useCompileDirectoryBrowser({ scope: SCOPE, enabled: true, query: '' })}
    validateSelection={useCompileSelectionCheck(SCOPE, '')}
    query=""
    onQueryChange={() => {}}
    onConfirm={onConfirm}
    onCancel={onCancel}
  />
);

function showTargetPicker(overrides: Partial<CompilationSource>) {
  const host = { onConfirm: vi.fn(), onCancel: vi.fn() };
  render(<TargetPicker {...host} />, { wrapper: fakeCompilation({}, overrides).wrapper });
  return host;
}

// Without this, the next test's text queries could also find the dialog that the last one left in
// the document.
afterEach(cleanup);

test('a second target replaces the first, and its running check can be escaped but not repeated', async () => {
  // Replaced by the promise's resolver once `fileInfo` is called, so the test decides when the
  // check ends.
  let finish = () => {};
  const fileInfo = vi.fn(async (uri: string) => {
    await new Promise<void>((resolve) => (finish = resolve));
    return { uri, isDirectory: true, canWrite: true, isRead: false };
  });
  const { onConfirm, onCancel } = showTargetPicker({ fileInfo });
  fireEvent.click(await screen.findByText('agent'));
  fireEvent.click(screen.getByText('确定'));
  // Comes while the first check is still pending, and must not start a second one.
  fireEvent.click(screen.getByText('确定'));
  // The running check locks the choice but not cancelling, so Escape has to get through.
  fireEvent.keyDown(document.body, { key: 'Escape' });
  finish();
  // `onCancel` is a mock that doesn't unmount the picker, so the check still ends in a
  // confirmation. It carries "agent" alone, as a target replaces the initial "resources". The
  // second argument is undefined because the mode isn't sources.
  await waitFor(() =>
    expect(onConfirm).toHaveBeenCalledExactlyOnceWith([entry('halvet://agent')], undefined),
  );
  expect([fileInfo.mock.calls.length, onCancel.mock.calls.length]).toEqual([1, 1]);
});

// The rate limit has a text of its own, whereas `INTERNAL` gets the general one for a failed
// directory.
test.each([
  ['RateLimitExceeded', '请求过于频繁，已触发接口限流，请稍后重试'],
  ['INTERNAL', '目录加载失败'],
])('a root that fails with %s says so, and can be retried', async (code, text) => {
  // Fails once and then answers, so "agent" can appear only if the retry button really asks again.
  const listDirectory = vi
    .fn()
    .mockRejectedValueOnce(Object.assign(new Error('Refused'), { code }))
    .mockResolvedValueOnce({ items: [entry('halvet://agent')], count: 1, total: 1 });
  showTargetPicker({ listDirectory });
  await screen.findByText(text);
  fireEvent.click(screen.getByText('重试'));
  await screen.findByText('agent');
});
