import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import { afterEach, expect, test, vi } from 'vitest';
import { allPendingSessions } from './all-pending-sessions';

afterEach(() => void vi.restoreAllMocks());

/** The listed sessions by agent. Those of other agents can't be listed. */
function listing(byAgent: Record<string, string[]>) {
  vi.spyOn(DesktopApi.activity, 'recentUncommitted').mockImplementation(async ({ agentId } = {}) => {
    const ids = byAgent[agentId!];
    if (!ids) throw new Error('offline');
    return { ids, total: ids.length };
  });
}

test.each<[string, Record<string, string[]>, string[]]>([
  ['all agents', { codex: ['new', 'old'], cursor: [] }, ['new', 'old']],
  ['one agent only', { codex: ['new', 'old'] }, ['loaded', 'new', 'old']],
  ['no agent', {}, ['loaded']],
])('the sessions to sync while those of %s can be listed', async (_, byAgent, expected) => {
  listing(byAgent);
  const loaded = { sessionIds: ['loaded'], totalPendingCount: 1 };
  expect(await allPendingSessions(['codex', 'cursor'], loaded)).toEqual(expected);
});

test('nothing pending is only said if all sessions can be listed', async () => {
  listing({ codex: [] });
  const none = { sessionIds: [], totalPendingCount: 0 };
  expect(await allPendingSessions(['codex'], none)).toEqual([]);
  await expect(allPendingSessions(['codex', 'cursor'], none)).rejects.toThrow('offline');
});
