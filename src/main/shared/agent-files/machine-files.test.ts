import type { RemoteMachine } from '@shared/machines';
import { fake } from '@testing/fake';
import { expect, test } from 'vitest';
import { type FileScan, MachineFiles } from './machine-files';

test('each machine keeps its last list while it does not respond', async () => {
  const box = fake<RemoteMachine>({ id: 'box' });
  let active: RemoteMachine | null = box;
  let scan: FileScan<{ id: string }> = { ok: false, error: 'offline' };
  const files = new MachineFiles(async () => scan, {
    machines: {
      getActiveMachine: async () => active,
      readRemoteFile: async () => ({ ok: true, content: '' }),
    },
  });
  const list = async () => {
    const { files: found, failure } = await files.list();
    return [[...found.keys()], failure];
  };
  expect(await list()).toEqual([[], 'offline']);
  scan = { ok: true, files: [{ id: 'a' }] };
  expect(await list()).toEqual([['a'], undefined]);
  active = null;
  scan = { ok: true, files: [] };
  expect(await list()).toEqual([[], undefined]);
  active = box;
  scan = { ok: false, error: 'offline' };
  expect(await list()).toEqual([['a'], 'offline']);
  expect(await files.find('b')).toMatchObject({ file: undefined, failure: 'offline' });
});
