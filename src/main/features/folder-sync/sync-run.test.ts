import { createHash } from 'node:crypto';
import type { ImportTaskStatus } from '@shared/data-plane';
import { expect, test, vi } from 'vitest';
import { shouldIgnoreSyncEntry } from './ignored-entries';
import type { ImportServer } from './resource-import';
import type { SyncCandidateFile } from './sync-folder';
import { createRule } from './sync-rule';
import { runFolderSync } from './sync-run';
import { resolveTargetParentUri } from './target-uri';

test.each([
  ['notes/a.md', false],
  ['a/node_modules/b.js', true],
  ['.github/ci.yml', true],
  ['a\\.git\\index', true],
  ['notes.md~', true],
  ['~$table.xlsx', true],
  ['Thumbs.db', true],
  ['thumbs.db', false],
])('%s stays here: %s', (path, expected) => expect(shouldIgnoreSyncEntry(path)).toBe(expected));

test.each([
  ['halvet://resources/notes//', 'a/ b /c.md', 'halvet://resources/notes/a/b/'],
  ['halvet://~/x', 'c.md', 'halvet://~/x/'],
  ['https://x/', 'c.md', 'halvet://resources/'],
])('below %s the file %s goes into %s', (target, path, expected) =>
  expect(resolveTargetParentUri(target, path)).toBe(expected),
);

/** A folder of texts and a server that takes them; both can be changed between runs. */
function prepare(count: number) {
  const rule = createRule(
    { localPath: '/w', folderName: 'w', targetUri: 'halvet://resources/', targetKey: 'ours' },
    null,
  );
  const texts = new Map(Array.from({ length: count }, (_, index) => [`f${index}`, `text ${index}`]));
  const world = {
    rule,
    texts,
    targetKey: 'ours',
    task: { ok: true, state: 'completed' } as ImportTaskStatus,
    reads: [] as string[],
    uploads: [] as string[],
    run: (isSilent = true) =>
      runFolderSync({ rule, folder, server, isSilent, activeTargetKey: async () => world.targetKey }),
  };
  const stampOf = (text: string) => createHash('md5').update(text).digest('hex');
  const folder = {
    list: async () => ({
      ok: true as const,
      files: [...texts].map(([relPath, text]) => ({ absPath: relPath, relPath, stamp: stampOf(text) })),
    }),
    async read({ relPath }: SyncCandidateFile) {
      world.reads.push(relPath);
      if (texts.get(relPath) === 'broken') throw new Error('EIO');
      return Buffer.from(texts.get(relPath)!);
    },
  };
  const server: ImportServer = {
    async uploadTempBuffer(fileName) {
      world.uploads.push(fileName);
      return { ok: true, tempFileId: fileName };
    },
    addResource: async ({ tempFileId }) => ({ ok: true, taskId: `task of ${tempFileId}` }),
    getTaskStatus: async () => world.task,
  };
  return world;
}

test('a run takes fifty files, and files that stay the same are never read again', async () => {
  const world = prepare(120);
  const counts: [number, boolean][] = [];
  for (let run = 0; run < 3; run++) {
    const { uploadedCount, hasMore } = await world.run();
    counts.push([uploadedCount, hasMore]);
  }
  expect(counts).toEqual([
    [50, true],
    [50, true],
    [20, false],
  ]);

  world.reads = [];
  expect(await world.run()).toMatchObject({ ok: true, uploadedCount: 0, needsSave: false });
  world.texts.set('f7', 'new').delete('f8');
  expect(await world.run()).toMatchObject({ uploadedCount: 1, needsSave: true });
  expect([world.reads, world.rule.syncedFilesCount]).toEqual([['f7'], 119]);
});

test('one broken file stays alone and is tried again', async () => {
  const world = prepare(3);
  world.texts.set('f1', 'broken');
  expect(await world.run()).toMatchObject({ ok: false, uploadedCount: 2, failedCount: 1, error: 'EIO' });
  expect(world.rule.recentEvents.map(({ status }) => status)).toEqual(['synced', 'failed', 'synced']);
  world.texts.set('f1', 'fine');
  expect(await world.run()).toMatchObject({ ok: true, uploadedCount: 1 });
  expect(world.rule.lastError).toBeUndefined();
});

test('nothing goes to a connection that the user switched to', async () => {
  const world = prepare(5);
  await world.run();
  for (const name of world.texts.keys()) world.texts.set(name, 'edited');
  world.targetKey = 'theirs';
  world.uploads = [];
  expect(await world.run()).toMatchObject({
    failedCount: 1,
    error: '当前连接已切换，已中止本次目录上传',
  });
  expect(world.uploads).toEqual([]);
});

test.each([
  ['finished meanwhile', { ok: true, state: 'completed' }, 'text 0', []],
  ['failed meanwhile', { ok: true, state: 'failed' }, 'text 0', ['f0']],
  ['unknown by now', { ok: false, state: 'failed' }, 'text 0', ['f0']],
  ['finished, but the file has changed', { ok: true, state: 'completed' }, 'new text', ['f0']],
] as const)('an import that took too long and is %s', async (_, task, text, uploads) => {
  const world = prepare(1);
  world.task = { ok: true, state: 'processing' };
  vi.useFakeTimers();
  const late = world.run();
  await vi.advanceTimersByTimeAsync(92_000);
  vi.useRealTimers();
  expect(await late).toMatchObject({ error: '后台资源导入任务超时，将在下次同步自动重试' });

  Object.assign(world, { task, uploads: [] });
  world.texts.set('f0', text);
  await world.run();
  expect(world.uploads).toEqual(uploads);
});
