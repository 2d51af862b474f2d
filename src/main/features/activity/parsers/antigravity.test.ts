/*
 * Builds Antigravity transcripts step by step and checks what the parser makes of them. Small
 * builders return step objects, logOf turns a list of these into the parser's input, and the
 * result is compared either through outlineOf or field by field. The cases cover how steps are
 * grouped into turns, where times and folders come from, and which logs yield null instead of a
 * session.
 */
import {
  at,
  COMPRESSOR_PROMPT,
  logOf,
  outlineOf,
  recallOf,
  SESSION_START,
  UNCOMMITTED,
} from '@main/features/activity/testing/logs';
import { describe, expect, test } from 'vitest';
import { parseAntigravitySessionJsonl } from './antigravity';

/**
 * The index doubles as the clock, so step 7 is created at at(7). The overrides are spread last, so
 * a test can replace any default, even the time with undefined.
 */
function step(index: number | string, type: string, content: string, fields: object = {}) {
  return {
    step_index: index,
    type,
    source: 'MODEL',
    status: 'DONE',
    created_at: at(Number(index)),
    content,
    ...fields,
  };
}

/**
 * The request tags and trailing metadata must not reach the prompt: the tests expect only the
 * inner text back.
 */
const user = (index: number | string, text: string, fields = {}) =>
  step(index, 'USER_INPUT', `<USER_REQUEST>\n${text}\n</USER_REQUEST>\n<ADDITIONAL_METADATA>…`, {
    source: 'USER_EXPLICIT',
    ...fields,
  });

const planner = (index: number, text: string, fields = {}) => step(index, 'PLANNER_RESPONSE', text, fields);

const system = (index: number, text: string) => step(index, 'SYSTEM_MESSAGE', text, { source: 'SYSTEM' });

/**
 * The expected session id, c0ffee, is the folder below brain, not the file's name.
 */
const FILE = '/home/ada/.gemini/antigravity-cli/brain/c0ffee/.system_generated/logs/transcript_full.jsonl';

test('reads a transcript', () => {
  // The order is scrambled on purpose: step 5 comes before 4, step 3 appears first as running and
  // later as done, and one index is a string.
  const log = logOf(
    [
      system(0, SESSION_START),
      system(1, recallOf('basket-bug')),
      user('2', 'Why is the basket empty?'),
      planner(3, 'Thinking', { status: 'RUNNING' }),
      step(5, 'RUN_COMMAND', 'Active Workspaces:\n- /home/ada/shop\nOutput: ok'),
      planner(4, '', {
        tool_calls: [
          { name: 'run_command', args: {} },
          { name: 'invoke_subagent', args: { Role: 'reviewer', TypeName: 'x' } },
        ],
      }),
      planner(3, 'Let me look.'),
      step(6, 'CHECKPOINT', 'Summary', { source: 'SYSTEM' }),
      planner(7, 'The cookie has expired.'),
      user(8, 'Fix it'),
      user(9, 'Not sent yet', { status: 'QUEUED' }),
    ],
    { filePath: FILE, hookState: { ...UNCOMMITTED, commitPolicy: '{"pending_token_threshold": 9000}' } },
  );
  const detail = parseAntigravitySessionJsonl(log);
  // The first reply is step 7's text, which replaces the earlier "Let me look." The queued step 9
  // adds no third turn.
  expect(outlineOf(detail)).toEqual({
    title: 'Why is the basket empty?',
    project: 'shop',
    turns: [
      { prompt: 'Why is the basket empty?', reply: 'The cookie has expired.', recalled: ['basket-bug'] },
      { prompt: 'Fix it', reply: '', recalled: [] },
    ],
  });
  // The queued step still counts for updatedAt, hence at(9). The threshold of 9000 is read from
  // the JSON text in commitPolicy.
  expect(detail).toMatchObject({
    sessionStart: { fullText: SESSION_START },
    summary: { id: 'c0ffee', startedAt: at(0), updatedAt: at(9), committed: false },
    turns: [
      { execCommandCount: 1, subagentNames: ['reviewer'], startedAt: at(2), completedAt: at(7) },
      {
        commit: {
          captureRecorded: true,
          capturedSinceCommit: 4,
          pendingTokenThreshold: 9000,
          remoteSessionId: 'server-1',
        },
      },
    ],
  });
  expect(detail?.rawPreviewLines).toContain('[checkpoint] step=6');
  expect(detail?.rawPreviewLines).toContain('[user] step=2 Why is the basket empty?');
});

test('a recall behind the reply belongs to a turn without one, the next to the next prompt', () => {
  // Recall a follows the reply to One, which has no recall yet, so it goes there. Recall b finds
  // that place taken and waits for Two.
  const steps = [
    user(1, 'One'),
    planner(2, 'Done'),
    system(3, recallOf('a')),
    system(4, recallOf('b')),
    user(5, 'Two'),
  ];
  const turns = outlineOf(parseAntigravitySessionJsonl(logOf(steps)))?.turns;
  expect(turns?.map(({ recalled }) => recalled)).toEqual([['a'], ['b']]);
});

test('a step without a time has that of its text', () => {
  const steps = [
    user(1, 'One', { created_at: undefined }),
    planner(2, 'Created At: 2025-06-02T08:00:00Z\nDone'),
  ];
  const replied = parseAntigravitySessionJsonl(logOf([steps[0], { ...steps[1], created_at: undefined }]));
  expect(replied?.turns[0]?.completedAt).toBe('2025-06-02T08:00:00.000Z');
});

// A path ends at the line break or before the markup, and a relative one is dropped.
test.each([
  ['Command Working Directory: /srv/app\n', '/srv/app'],
  ['Active Workspaces: C:\\app <b>', 'C:\\app'],
  ['Command Working Directory: ./app', ''],
])('the folder named by %j is %j', (text, cwd) => {
  const detail = parseAntigravitySessionJsonl(logOf([step(0, 'RUN_COMMAND', text), user(1, 'One')]));
  expect(detail?.summary.cwd).toBe(cwd);
});

describe('no session are the runs of the harness', () => {
  // The first four rows mark the prompt, the others only a command's output; either is enough for
  // null.
  test.each([
    ['a task', '[task t12] Tidy up', ''],
    ['a chat', '[chat=oc_1 source=im chat_type=group] hi', ''],
    ['recalled context', '[daemon recall message_id=1] hi', ''],
    ['a preamble', '---\ndaemon Quorindale context: epoch=3', ''],
    ['a rule of its folder', 'Hi', '<RULE[/home/ada/.kx-hollowmere/data/x/rules.md]>'],
    ['a worker’s folder on Windows', 'Hi', 'C:\\Users\\ada\\.kx-hollowmere\\data\\main\\workers\\1'],
    ['its workspace', 'Hi', 'cd /tmp/halv-workspace/main/tasks/t7'],
    ['its settings', 'Hi', '/tmp/hollowmere-agy-x1/config-home'],
  ])('%s', (_, prompt, output) => {
    const steps = [user(1, prompt), step(2, 'RUN_COMMAND', output), planner(3, 'Done')];
    expect(parseAntigravitySessionJsonl(logOf(steps))).toBeNull();
  });

  test('but a talk about the harness is one', () => {
    // Neither a harness path in the prompt nor a task marker inside a reply may hide a user's own
    // session.
    const steps = [user(1, 'What is in ~/.kx-hollowmere/config.json?'), planner(2, 'See [task t1] in it.')];
    expect(parseAntigravitySessionJsonl(logOf(steps))).not.toBeNull();
  });
});

test('the plug-in’s own run is no session', () => {
  expect(parseAntigravitySessionJsonl(logOf([user(1, COMPRESSOR_PROMPT)]))).toBeNull();
});
