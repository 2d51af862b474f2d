import type { FolderSyncRuleView } from '@shared/folder-sync';
import { expect, test } from 'vitest';
import { suggestTarget } from './suggest-target';

const ROOT = 'halvet://resources/';
const rules = [
  { machineId: 'local', localPath: '/home/a/docs', targetUri: `${ROOT}docs/` },
  { machineId: 'box', localPath: '/home/b/notes', targetUri: `${ROOT}notes-2/` },
] as FolderSyncRuleView[];

test.each([
  ['a new folder', 'local', '/home/a/site/', 'site/'],
  ['a folder of Windows', 'local', 'C:\\Users\\a\\100% done', '100%25 done/'],
  ['another folder of the same name', 'local', '/home/a/old/docs', 'docs-2/'],
  ['the same path on another machine', 'box', '/home/a/docs', 'docs-2/'],
  ['a folder that is watched already', 'box', '~/notes', 'notes-2/'],
  ['no folder yet', 'local', '', ''],
])('%s', (_, machineId, path, expected) =>
  expect(suggestTarget({ root: ROOT, path, machineId }, rules)).toBe(ROOT + expected),
);
