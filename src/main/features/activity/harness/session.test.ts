/*
 * Checks how journal rows, activities, sync rows and chat sources combine into the turns and
 * summary of a session. The tests build a bundle from small row lists and run it through
 * `parseHollowmereSessionBundle`, so they cover the pairing of replies, the outcomes, the sync
 * stages, the titles and the recalled memories together with the modules behind it.
 */
import { activity, bundleOf, inbound, outbound } from '@main/features/activity/testing/journal';
import { expect, test } from 'vitest';
import { parseHollowmereSessionBundle } from './session';

type Rows = Parameters<typeof bundleOf>[0];

/**
 * The parser returns null for a view without messages, so the rows given here must include at
 * least one inbound message.
 */
const turnsOf = (rows: Rows) => parseHollowmereSessionBundle(bundleOf(rows))!.turns;

// Each expected list holds one entry per turn, with an empty text for a message that got no reply.
// In these rows `inbound_seq: 101` points at `inbound(1, …)`, so a reply that names it goes to the
// first message even when a later one has arrived.
test.each<[string, Rows['journal'], string[]]>([
  [
    'replies that name their message',
    [inbound(1, 'a'), inbound(2, 'b'), outbound(3, 'A', { inbound_seq: 101 })],
    ['A', ''],
  ],
  [
    'a reply that names none: the latest message',
    [inbound(1, 'a'), inbound(2, 'b'), outbound(3, 'B')],
    ['', 'B'],
  ],
  [
    'a reply that names none, in a view of several chats',
    [inbound(1, 'a'), inbound(2, 'b', { chat_id: 'c2' }), outbound(3, 'A')],
    ['A', ''],
  ],
  ['a reply to nothing in view', [outbound(1, 'x'), inbound(2, 'a')], ['']],
  [
    'a reaction, a row that was never sent, and one of another kind',
    [
      inbound(1, 'a'),
      outbound(2, 'OK', { detail_json: '{"action":"message.react"}' }),
      outbound(3, 'x', { status: 'FAILED' }),
      { ...outbound(4, 'x'), kind: 'control' },
    ],
    [''],
  ],
  [
    'several replies, in their order',
    [inbound(1, 'a'), outbound(3, 'B'), outbound(2, 'A', { inbound_seq: 101 })],
    ['A\n\n---\n\nB'],
  ],
])('%s', (_, journal, replies) => {
  expect(turnsOf({ journal }).map(({ assistantReply }) => assistantReply)).toEqual(replies);
});

// The first case also carries a `delivery.silent` activity, which shows that a reply with text
// outranks recorded silence. The other cases have an empty reply, so there the activities alone
// decide, and without any the turn stays pending.
test.each([
  ['answered', [activity(1, 'delivery.silent')], 'A', { outcome: 'replied' }],
  [
    'passed on',
    [activity(1, 'task.created', { task: 't-9' }, { summary: 't-9 summarise the logs' })],
    '',
    { outcome: 'delegated', delegatedTasks: [{ id: 't-9', title: 'summarise the logs' }] },
  ],
  [
    'met with silence',
    [activity(1, 'delivery.silent')],
    '',
    { outcome: 'silent', silentReason: '本轮选择保持沉默' },
  ],
  ['not answered yet', [], '', { outcome: 'pending' }],
])('a message that is %s', (_, activities, reply, info) => {
  const [turn] = turnsOf({ journal: [inbound(1, 'a'), outbound(2, reply)], activities });
  expect(turn!.hollowmere).toMatchObject(info);
});

// The stage of a turn follows from its journal position: 40 is within `finalized_seq` 40 and so
// archived, 44 is within `synced_seq` 50 and so synced, and 51 lies beyond both and is pending.
test('how far the harness has sent its turns, and whether that is all of them', () => {
  const journal = [inbound(40, 'a'), inbound(44, 'b'), outbound(45, 'B'), inbound(51, 'c')];
  const syncRows = [
    { epoch: 7, session_id: 's7', synced_seq: 50, finalized_seq: 40, archived_at_ms: 1_772_355_600 },
  ];
  const session = parseHollowmereSessionBundle(bundleOf({ journal, syncRows }))!;
  expect(session.turns.map(({ hollowmere }) => hollowmere!.syncStage)).toEqual([
    'archived',
    'synced',
    'pending',
  ]);
  // The sync row gives its archive time as 1,772,355,600, which is a count of seconds despite the
  // column's name. The expected date shows that such a value must not be read as milliseconds,
  // which would land in January 1970.
  expect(session.turns[0]!.commit).toMatchObject({
    committed: true,
    committedAt: '2026-03-01T09:00:00.000Z',
    remoteSessionId: 's7',
  });
  // One pending turn is enough to make the whole session uncommitted, though its first turn is
  // committed.
  expect(session.summary.committed).toBe(false);
  // Cutting the journal to three rows removes message 51, so the remaining turns are archived or
  // synced and the session counts as committed.
  const sent = parseHollowmereSessionBundle(bundleOf({ journal: journal.slice(0, 3), syncRows }))!;
  expect(sent.summary.committed).toBe(true);
  // A harness that has archived nothing writes 0 and -1.
  expect(
    turnsOf({ journal, syncRows: [{ epoch: 7, archived_seq: 0, finalized_seq: -1 }] })[0]!.commit.committed,
  ).toBe(false);
});

// In the last column, a group name is used as it is, a direct chat takes its sender's name with a
// suffix, and an unnamed group gets a general title.
test.each([
  ['the name of the chat', { name: '值班群' }, 'group', '值班群'],
  ["the channel's own id is no name", { name: 'oc_a1b2c3d4e5' }, 'p2p', 'Alice（私聊）'],
  ['a group without a name', {}, 'group', '群聊对话'],
  ['a chat of which nothing is known', {}, '', 'Alice'],
])('a chat is titled by what is known of it: %s', (_, source, chatType, title) => {
  // The event's sender name is an id, so the titles that show a person must take `Alice` from the
  // row's `actor` instead.
  const event = { senderName: 'ou_abcdef123', chatType };
  const journal = [inbound(1, 'a', { actor: 'Alice', detail_json: JSON.stringify({ event }) })];
  const chatSources = [{ chat_id: 'c1', ...source }];
  expect(parseHollowmereSessionBundle(bundleOf({ journal, chatSources }))!.summary.title).toBe(title);
});

// Memory `a` is attached twice and found again by the search, yet appears once, in its attached
// position. The hit `x` has no URI and is left out, and `c` comes last because only the search
// found it.
test('memories of a turn: attached ones first, each once', () => {
  const hit = (name: string) => ({
    uri: `halvet://~/memories/events/${name}.md`,
    category: 'events',
    score: 0.5,
  });
  const found =
    '- [events, score=0.9] halvet://~/memories/events/a.md\n- [events] halvet://~/memories/events/c.md';
  const activities = [
    activity(
      1,
      'memory.attached',
      { search: 'hits', hits: [hit('a'), hit('b'), hit('a'), 'x'], ownerFiles: 2 },
      { summary: '2 份' },
    ),
    activity(1, 'agent.tool', { toolName: 'quorindale_find', output: found }),
  ];
  const [turn] = turnsOf({ journal: [inbound(1, 'a')], activities });
  expect(turn!.recalledItems.map(({ title }) => title)).toEqual(['a', 'b', 'c']);
  // The summary `2 份` is three characters long with its space, and the single `agent.tool` row
  // accounts for the one command.
  expect(turn!).toMatchObject({ injectedFullText: '2 份', injectedChars: 3, execCommandCount: 1 });
  expect(turn!.hollowmere).toMatchObject({ autoRecallStatus: 'hits', ownerPrefFiles: 2, senderPrefFiles: 0 });
});
