import type { TargetServer } from '@main/features/workbench-auth/target-server';
import type { ServerResult } from '@main/shared/server-result';
import { fake } from '@testing/fake';
import { expect, test } from 'vitest';
import { KnownSessions } from './known-sessions';

test('a failed commit counts as failed, even if the server lists only later failures', async () => {
  const failed = (id: string) => ({ task_id: `task of ${id}`, resource_id: id, status: 'failed' });
  const later = Array.from({ length: 200 }, (_, index) => failed(`later-${index}`));
  const server = fake<TargetServer>({
    targetKey: 'ours',
    async lookWithTimeout(path) {
      const query = new URL(path, 'http://server').searchParams;
      const id = query.get('resource_id');
      const result = id ? [failed(id)] : query.get('status') === 'failed' ? later : [];
      return fake<ServerResult>({ ok: true, result });
    },
  });
  const known = new KnownSessions();
  known.recordCommit('ours', 'mine', undefined);
  const { listing } = await known.view(server);
  expect(listing?.lostCommits.get('mine')).toMatchObject([{ taskId: 'task of mine', outcome: 'failed' }]);
});
