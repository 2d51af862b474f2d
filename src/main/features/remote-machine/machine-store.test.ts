import { mkdir, rmdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { RemoteMachine } from '@shared/machines';
import { fake } from '@testing/fake';
import { temporaryFolder } from '@testing/temporary-folder';
import { expect, test } from 'vitest';
import { MachineStore, withMachine } from './machine-store';

test('a change keeps machines that could not be read before, and what is valid of a damaged one', async () => {
  const path = join(temporaryFolder(), 'machines.json');
  // A folder in the file's place fails every read, for root as well.
  await mkdir(path);
  const store = new MachineStore(path);
  expect((await store.read()).machines).toEqual([]);

  await rmdir(path);
  await writeFile(path, '{"machines":[{"id":"old","host":"box","name":{},"port":"x","username":"ann"}]}');
  await store.change((stored) => withMachine(stored, fake<RemoteMachine>({ id: 'new', host: 'lab' }), true));
  const { activeMachineId, machines } = await store.read();
  expect(activeMachineId).toBe('new');
  expect(machines[1]).toEqual({ id: 'old', host: 'box', name: 'box', port: 22, username: 'ann' });
});
