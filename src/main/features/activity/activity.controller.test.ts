import { expect, test } from 'vitest';
import { ActivityController } from './activity.controller';
import type { ActivityService } from './activity.service';

type Route = Exclude<keyof ActivityController, 'batchWatch'>;

/** Echoes each call's arguments. */
const service = new Proxy({} as ActivityService, {
  get:
    (_, operation) =>
    (...args: unknown[]) => [operation, ...args],
});

test.each<[Route, unknown, unknown]>([
  ['list', undefined, ['listSessions', 50]],
  ['list', { limit: '20' }, ['listSessions', 50]],
  ['list', { limit: 0 }, ['listSessions', 1]],
  ['list', { limit: 5000.5 }, ['listSessions', 2000]],
  [
    'listPage',
    { agentId: 7, force: 'true', limit: 20, offset: 3 },
    ['listSessionsPage', { force: false, rescan: false, limit: 20, offset: 3 }],
  ],
  [
    'recentUncommitted',
    { agentId: 'pi', days: 0.5 },
    ['listRecentUncommittedSessionIds', { agentId: 'pi', days: 0.5 }],
  ],
  ['detail', {}, null],
  ['commit', { sessionId: 1 }, { ok: false, message: '缺少会话 ID', sessionId: '' }],
  ['commit', { sessionId: 'a', force: true }, ['commitSessionToQuorindale', 'a', { force: true }]],
  ['commit', { sessionId: 'a', force: 1 }, ['commitSessionToQuorindale', 'a', { force: false }]],
  [
    'batchCommit',
    { sessionIds: [1, 'a', null, 'b'], skipCommitted: null },
    ['batchCommitSessions', ['a', 'b'], { skipCommitted: true }],
  ],
  [
    'batchCommit',
    { sessionIds: 'a', skipCommitted: false },
    ['batchCommitSessions', [], { skipCommitted: false }],
  ],
])('%s takes %o for what it can be', (route, input, expected) => {
  expect(new ActivityController(service)[route](input)).toEqual(expected);
});
