import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { temporaryFolder } from '@testing/temporary-folder';
import { afterEach, expect, test, vi } from 'vitest';
import { watchFolder } from './folder-watcher';

afterEach(() => vi.doUnmock('@parcel/watcher'));

test.each(['with its package', 'without it'])('changes deep in a folder are told, %s', async (how) => {
  if (how === 'without it') {
    vi.doMock('@parcel/watcher', () => {
      throw new Error('no build for this system');
    });
  }
  const root = temporaryFolder();
  await mkdir(join(root, 'a/b'), { recursive: true });
  await mkdir(join(root, '.git'));
  const onChange = vi.fn();
  const onWarning = vi.fn();
  const watcher = await watchFolder(root, { onChange, onWarning });
  await wait(100);

  await writeFile(join(root, '.git/index'), 'x');
  await writeFile(join(root, 'a/b/draft.tmp'), 'x');
  await wait(300);
  expect(onChange).not.toHaveBeenCalled();
  await writeFile(join(root, 'a/b/note.md'), 'x');
  await vi.waitFor(() => expect(onChange).toHaveBeenCalled(), 3000);

  await watcher?.close();
  expect(onWarning).not.toHaveBeenCalled();
});
