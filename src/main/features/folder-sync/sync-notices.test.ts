import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { takeDueNotices } from './sync-notices';
import { createRule, type FolderSyncRule, noteError, parseRule, userNeedsOf } from './sync-rule';

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

const place = { localPath: '/w', folderName: 'w', targetUri: 'halvet://resources/', targetKey: 'ours' };

/** Ends a run every 30 seconds in the same way, and returns when the user was told, in minutes. */
function minutesOfNotices(rule: FolderSyncRule, forMs: number, endRun: () => void): number[] {
  const start = Date.now();
  const told: number[] = [];
  for (let time = 0; time <= forMs; time += MINUTE / 2) {
    vi.setSystemTime(start + time);
    endRun();
    for (const _ of takeDueNotices(rule)) told.push(time / MINUTE);
  }
  return told;
}

test.each<[string, (rule: FolderSyncRule) => void, number[]]>([
  ['an error', (rule) => noteError(rule, { error: 'quota used up' }), [2]],
  ['no answer', (rule) => noteError(rule, { error: 'offline', isUnanswered: true }), [DAY / MINUTE]],
  ['a conflict', (rule) => (rule.conflicts = { 'a.md': 'stamp' }), [0]],
  ['nothing', (rule) => noteError(rule), []],
])('a folder whose runs end with %s tells it once, when it is due', (_, endRun, expected) => {
  const rule = createRule(place, null);
  expect(minutesOfNotices(rule, DAY + MINUTE, () => endRun(rule))).toEqual(expected);
  expect(userNeedsOf(rule)).toHaveLength(expected.length);
  rule.enabled = false;
  expect(userNeedsOf(rule)).toEqual([]);
});

test('the same trouble is told again only after it had ended, and not after a restart', () => {
  const rule = createRule(place, null);
  const fail = (rule: FolderSyncRule) => () => noteError(rule, { error: 'quota used up' });
  minutesOfNotices(rule, 3 * MINUTE, fail(rule));
  const restarted = parseRule(JSON.parse(JSON.stringify(rule)))!;
  expect(minutesOfNotices(restarted, 3 * MINUTE, fail(restarted))).toEqual([]);
  minutesOfNotices(restarted, 0, () => noteError(restarted));
  expect(minutesOfNotices(restarted, 3 * MINUTE, fail(restarted))).toEqual([2]);
});

test('conflicts are told with their number at the end of a long sync', () => {
  const rule = createRule(place, null);
  Object.assign(rule, { conflicts: { 'a.md': '' }, waitingCount: 50 });
  expect(takeDueNotices(rule)).toEqual([]);
  Object.assign(rule, { conflicts: { 'a.md': '', 'b.md': '' }, waitingCount: 0 });
  expect(takeDueNotices(rule)).toMatchObject([{ body: expect.stringContaining('2 个文件') }]);
});

test('an error that begins while the server is away has its own time', () => {
  const rule = createRule(place, null);
  minutesOfNotices(rule, 60 * MINUTE, () => noteError(rule, { error: 'offline', isUnanswered: true }));
  expect(minutesOfNotices(rule, 3 * MINUTE, () => noteError(rule, { error: 'quota used up' }))).toEqual([2]);
});
