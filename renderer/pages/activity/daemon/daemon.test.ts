/*
 * Checks the functions that choose texts, shares and archives for the daemon view, without
 * rendering a component. Most tests are tables whose rows override only the fields that matter, on
 * top of shared builders for turns and sessions. The expected values are the exact Chinese strings
 * or a distinctive part of them, so a change of wording in the code has to be repeated here.
 */
import { testHarnessSession, testHarnessTurn, testTurn } from '@renderer/pages/activity/testing/sessions';
import type { ArchiveImpact, HollowmereTurnInfo, InjectedDaemonContext } from '@shared/hollowmere';
import { expect, test } from 'vitest';
import { archiveChangesForBatch, archiveImpactForTurn, missingImpactNote } from './archive-impact';
import { chatToReturnTo, memoryLaneNote, syncShares } from './daemon-session';
import { describeInbound, inboundContextSummary } from './inbound-message';
import { replyOutcomeOf } from './reply-outcome';
import { syncStageOf } from './sync-stages';

/**
 * `own` is spread last, so a case replaces the empty lists with just the parts that it is about.
 */
const context = (own: Partial<InjectedDaemonContext>): InjectedDaemonContext => ({
  sourceKind: 'turn_started',
  preferences: [],
  recentChatLines: [],
  ...own,
});
const preferences = ['a', 'b'].map((title) => ({ title, content: '', who: 'owner' }));

// The note about a cut log needs both the flag and more files than logged preferences: 5 files and
// 2 entries give '2/5 项' with the flag, but '2 项' without it. When no preference was logged, the
// file count is shown instead, in 份.
test.each<[string, Partial<HollowmereTurnInfo>, string]>([
  [
    'a cut log',
    { ownerPrefFiles: 5, injectedContext: context({ preferences, truncated: true }) },
    '常驻偏好 2/5 项（日志截断）',
  ],
  ['a whole log', { ownerPrefFiles: 5, injectedContext: context({ preferences }) }, '常驻偏好 2 项'],
  ['files alone', { senderPrefFiles: 1 }, '常驻偏好 1 份'],
  [
    'a talk and tasks',
    { injectedContext: context({ recentChatLines: ['x'], tasksSummary: 'y' }) },
    '近期对话 1 条 · 活跃任务上下文',
  ],
  ['nothing', {}, '已装配入站上下文'],
])('the injected context in a line: %s', (_, turn, summary) =>
  expect(inboundContextSummary(testHarnessTurn(turn))).toBe(summary),
);

/**
 * The cast leaves out the other fields of a call record, on which the expected texts do not
 * depend.
 */
const read = {
  scope: 'quorindale',
  mode: 'read',
  toolName: 'quorindale_find',
} as HollowmereTurnInfo['mcpCalls'][0];

// Hint and title follow separate rules: one search gives the same title with or without
// preferences, but a different hint. The '（1 次）' titles rely on a test turn without recalled
// items, because a hit count would take precedence over the number of searches.
test.each<[string, Partial<HollowmereTurnInfo>, string, string]>([
  [
    'preferences and a search',
    { ownerPrefFiles: 2, mcpCalls: [read] },
    'Daemon 注入上下文，模型主动发起 1 次 Quorindale MCP 检索',
    '上下文注入与 KX MCP 检索（1 次）',
  ],
  ['preferences', { senderPrefFiles: 1 }, 'Daemon 已按发言人身份注入常驻偏好', 'Daemon 入站上下文注入'],
  [
    'a search',
    { mcpCalls: [read] },
    '模型主动发起 1 次 Quorindale MCP 检索',
    '上下文注入与 KX MCP 检索（1 次）',
  ],
  ['nothing', {}, '常规对话入站，无额外记忆检索', '记忆检索与上下文注入'],
])('a message with %s', (_, hollowmere, hint, cardTitle) =>
  expect(describeInbound(testTurn({ hollowmere: testHarnessTurn(hollowmere) }))).toMatchObject({
    hint,
    cardTitle,
  }),
);

/**
 * Only the name is set, as it is enough to tell which impact was returned.
 */
const impact = (latestArchiveName: string) => ({ latestArchiveName }) as ArchiveImpact;

// An entry for the turn's own epoch wins over the session's impact. Epoch 0 counts as unknown and
// accepts the session's impact, whereas a known epoch 3 in a session of epoch 4 gets undefined
// when it has no entry.
test.each([
  ['its own epoch', { turnEpoch: 3, summaryEpoch: 4, archiveImpactByEpoch: { 3: impact('three') } }, 'three'],
  ['the epoch of the session', { turnEpoch: 4, summaryEpoch: 4 }, 'session'],
  ['no known epoch', { turnEpoch: 0, summaryEpoch: 4 }, 'session'],
  ['another epoch', { turnEpoch: 3, summaryEpoch: 4 }, undefined],
])('a turn shows what the archive of %s changed', (_, sources, name) =>
  expect(archiveImpactForTurn({ archiveImpact: impact('session'), ...sources })?.latestArchiveName).toBe(
    name,
  ),
);

test('the changes of one archive, and of all when it is gone', () => {
  // Numbers can serve as changes because the function returns the arrays without looking inside
  // them.
  const batches = [{ archiveName: 'a1', changes: [1] }];
  const changesOf = (name?: string) =>
    archiveChangesForBatch({ batches, changes: [1, 2] } as unknown as ArchiveImpact, name).changes;
  expect([changesOf('a1'), changesOf('a9'), changesOf()]).toEqual([[1], [1, 2], [1, 2]]);
});

// With 3 archived and 1 synced, the shares are taken of 4 turns: 75 and 25. The row of zeros
// covers the divisor's minimum of 1, without which 0 / 0 would give NaN.
test.each([
  [3, 1, 0, 75, 25],
  [0, 0, 0, 0, 0],
])(
  '%i archived and %i synced turns of which %i wait',
  (archivedCount, syncedCount, pendingCount, archived, synced) =>
    expect(syncShares({ archivedCount, syncedCount, pendingCount })).toEqual({ archived, synced }),
);

test('the way back leads to a chat, never to an epoch', () => {
  expect(chatToReturnTo('hollowmere-db://harbour/chat/c1')).toBe('hollowmere-db://harbour/chat/c1');
  expect(chatToReturnTo('hollowmere-db://harbour/epoch/8')).toBeNull();
});

test('without a connection the memory lane says where its changes come from', () => {
  const session = testHarnessSession({
    archiveImpactSource: 'local-kxcli',
    archiveImpactSourceUrl: 'http://kx',
  });
  expect(memoryLaneNote('未连接', session)).toEqual({
    note: '工作台未连接 · 已通过本机 KX 读取归档',
    hint: '已通过本机配置（http://kx）读取归档记忆影响',
  });
  // Without a session argument there is no other source to name, so the label serves as both note
  // and hint.
  expect(memoryLaneNote('未连接')).toEqual({ note: '未连接', hint: '未连接' });
});

test('a turn of which the harness says nothing is judged by its reply and its commit', () => {
  const turn = testTurn({ assistantReply: '' });
  expect([replyOutcomeOf(turn), syncStageOf(turn)]).toEqual(['pending', 'pending']);
  // This changes the shared `turn`, so it has to come after the first expectation. The reply is
  // set on a copy instead, which leaves the turn given to `syncStageOf` without one.
  turn.commit.committed = true;
  expect([replyOutcomeOf({ ...turn, assistantReply: 'x' }), syncStageOf(turn)]).toEqual([
    'replied',
    'archived',
  ]);
});

// 'loaded' and 'empty' share the note that names the epoch, and every other status gets the one
// about the missing connection. `as const` keeps the statuses as literals, which the parameter
// type needs.
test.each([
  ['loaded', /^已核对 Epoch #3/],
  ['empty', /^已核对 Epoch #3/],
  ['disconnected', /当前未连接/],
] as const)('an archived turn without changes, when the archive is %s', (status, note) =>
  expect(missingImpactNote(status, 3)).toMatch(note),
);
