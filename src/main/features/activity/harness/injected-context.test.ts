import { activity, activityRows } from '@main/features/activity/testing/journal';
import { expect, test } from 'vitest';
import { extractDaemonTasksSection, parseHollowmereInjectedContext } from './injected-context';

const INPUT = `[daemon context message_id=m12]
- Alice: hi
- Bob: yo

not a chat line
[daemon context message_id=m1]
Carol: later
[daemon preferences message_id=m1]
<memory who="owner">
Short answers.
## Tone
Friendly.
### Dates
ISO.
</memory>
<memory who='Bob'>ignored preamble</memory>
[daemon tasks]
- t1 report

- t2 refund
[chat=c1 source=skiv]
Alice: what now?…  `;

const run = (kind: string, columns = {}) =>
  activity(1, kind, { input: INPUT, inboundSeqs: [101, 102], model: 'm' }, columns);

function contextOf(
  own: ReturnType<typeof activity>[],
  options: {
    runs?: ReturnType<typeof activity>[];
    inboundSeq?: number;
    messageId?: string;
    ownerPrefFiles?: number;
  } = {},
) {
  const { runs = [], inboundSeq = 101, messageId = 'm1', ownerPrefFiles = 0 } = options;
  const message = {
    activities: activityRows(...own),
    inboundSeq,
    messageId,
    ownerPrefFiles,
    senderPrefFiles: 0,
  };
  return parseHollowmereInjectedContext(message, activityRows(...runs));
}

test('a run that starts a turn: the first sections, and all that belongs to no message', () => {
  expect(contextOf([run('agent.steered'), run('agent.turn_started')])).toMatchObject({
    sourceKind: 'turn_started',
    model: 'm',
    recentChatHeader: 'daemon context message_id=m12',
    recentChatLines: ['Alice: hi', 'Bob: yo'],
    preferences: [
      { title: '主人常驻偏好', content: 'Short answers.', who: 'owner' },
      { title: 'Tone', content: 'Friendly.', who: 'owner' },
      { title: 'Dates', content: 'ISO.', who: 'owner' },
    ],
    tasksSummary: '[daemon tasks]\n- t1 report\n\n- t2 refund',
    truncated: true,
  });
});

test('a steered run: the sections of the message, and of no other whose id begins alike', () => {
  expect(contextOf([run('agent.steered')])).toMatchObject({
    sourceKind: 'steered',
    recentChatLines: ['Carol: later'],
  });
  expect(contextOf([run('agent.steered')], { messageId: 'm2' })).toMatchObject({
    recentChatLines: [],
    preferences: [],
  });
});

test.each([
  ['a run logged under another message', { inboundSeq: 102, runs: [run('agent.steered')] }, 'steered'],
  [
    'a run that only names the message in its input',
    { inboundSeq: 9, runs: [run('agent.steered')] },
    'steered',
  ],
  ['no run, but attached preferences', { ownerPrefFiles: 2 }, 'memory_attached_only'],
  ['nothing', {}, undefined],
])('%s', (_, options, sourceKind) => expect(contextOf([], options)?.sourceKind).toBe(sourceKind));

test('the tasks end where another section begins', () => {
  const text = 'Hi\n[daemon tasks open=1]\n- t1 Tidy up\n\n- t2 Write\n[chat=oc_1] Hello';
  expect(extractDaemonTasksSection(text)).toBe('[daemon tasks open=1]\n- t1 Tidy up\n\n- t2 Write');
  expect(extractDaemonTasksSection(`[daemon tasks]${'x'.repeat(2000)}`)).toHaveLength(1201);
  expect(extractDaemonTasksSection('say [daemon tasks]')).toBeUndefined();
});
