import type { FileVersion } from '@workspace-ui/server/file-version';
import { expect, test } from 'vitest';
import { formatVersionTime } from './version-label';

const version = (id: string, time?: string) =>
  ({ id, title: id, timestamp: time && Date.parse(`2025-06-12T${time}`) / 1000 }) as FileVersion;

test('versions of the same minute are told apart by their seconds', () => {
  const versions = [
    version('c', '14:35:20'),
    version('b', '14:35:04'),
    version('a', '14:34:59'),
    version('0'),
  ];
  expect(versions.map((each) => formatVersionTime(each, versions))).toEqual([
    '2025-06-12 14:35:20',
    '2025-06-12 14:35:04',
    '2025-06-12 14:34',
    '0',
  ]);
});
