/*
 * Runs nearly every built-in command against a sample server and checks the text that a user would
 * read. Each row passes through dispatch, the client and the result component, so a break in any
 * of these shows up here. The rows share one server, one saved file and one task id, and so they
 * depend on running in order. Two further tests check that the tour and the command list leave no
 * command out by accident.
 */
import { createKxClient } from '@workspace-ui/client/create-kx-client';
import { CommandResultContent } from '@workspace-ui/components/command-console/results/command-result-content';
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleServer, startSampleServer } from '../../../../../sample-server/start';
import { dispatchCommand } from '../dispatch/dispatch-command';
import { matchCommand } from '../dispatch/match-command';
import type { CommandFiles } from '../files/command-context';
import { buildCommandList, defaultQuickCommands } from './command-list';
import { ConsoleCommands } from './console-commands';

const DIR = 'halvet://resources/tour';
/**
 * Taken by position, so this relies on the quick commands starting with `add-resource`,
 * `add-skill` and `add-memory`.
 */
const [addResource, addSkill, addMemory] = defaultQuickCommands().map(({ value }) => value);

/** In order, since later lines use what earlier ones made. `TASK` stands for the latest task's id. */
const TOUR = [
  ['help', 'kx session config set'],
  ['health', 'healthy true'],
  ['status', 'server sample'],
  [`mkdir ${DIR} --description Piers`, `Uri: ${DIR}`],
  [`write ${DIR}/a.md --content 'ferry times' --mode create`, 'Vector status: completed'],
  [`cp ${DIR}/a.md ${DIR}/b.md`, `${DIR}/b.md`],
  [`mv ${DIR}/b.md ${DIR}/c.md`, `${DIR}/c.md`],
  [`ls ${DIR}`, 'c.md'],
  [`ls ${DIR} --simple`, `${DIR}/c.md`],
  [`tree ${DIR}`, 'a.md'],
  [`stat ${DIR}/a.md`, 'size 11'],
  [`read ${DIR}/c.md`, 'ferry times'],
  [`abstract ${DIR}`, 'Piers'],
  ['overview halvet://resources/payments-api', 'payments-api'],
  [`find ferry -u ${DIR}`, 'a.md'],
  [`search ferry -u ${DIR}`, 'a.md'],
  [`grep times -u ${DIR}`, ':1 ferry times'],
  [`glob '*.md' -u ${DIR}`, `${DIR}/c.md`],
  [`rm ${DIR}/c.md --wait`, `${DIR}/c.md`],
  [`get ${DIR}/a.md dir/a.md`, '"filename": "a.md"'],
  [`export ${DIR} tour`, 'tour.kxpack'],
  ['import tour.kxpack halvet://resources/wiki', 'halvet://resources/wiki/tour'],
  ['backup all', 'all.kxpack'],
  ['restore all.kxpack --on-conflict skip', '"uri"'],
  ['privacy fields credential github', 'target_key'],
  [`privacy scan --uri ${DIR}`, 'scanned'],
  ['session new --id tour', 'Session id: tour'],
  ['session add-message tour --role user --content hello', 'Message count: 1'],
  ['session add-messages tour again', 'Message count: 2'],
  ['session get-session-context tour', 'again'],
  ['session config set tour --event-tags a=1', 'a=1'],
  ['session commit tour', 'Submission status: accepted'],
  ['session get-session-archive tour archive_001', 'archive_id archive_001'],
  ['session get tour', 'commit_count 1'],
  ['session list', '"session_id": "tour"'],
  ['session delete tour', 'Session id: tour'],
  [addSkill!, 'halvet://agent/skills/llm-wiki'],
  [addMemory!, 'Archive uri: halvet://'],
  [
    `compile create --compile-name tour --from ${DIR} --to halvet://resources/tour-wiki --skill halvet://system/compile/example-skills/llm-wiki/SKILL.md`,
    'tour',
  ],
  ['compile --compile-name tour', 'Task id'],
  [addResource!, 'Root uri: halvet://resources/'],
  ['task list', 'add_resource'],
  ['task status TASK', 'task_type add_resource'],
  ['task cancel TASK', 'status cancel'],
] as const;

let server: SampleServer;
/**
 * Holds the last download, which the next file choice returns. In this way `import` receives the
 * pack that `export` made, and `restore` the one from `backup`.
 */
let savedFile: File | undefined;
let latestTask = '';

const files: CommandFiles = {
  pickFile: async () => savedFile,
  download(blob, name) {
    savedFile = new File([blob], name);
  },
};

beforeAll(async () => {
  // Stages this long are meant to outlast the tour, so that the final row still has an unfinished
  // task to cancel.
  server = await startSampleServer({ taskStageMs: 60_000 });
});
afterAll(() => server.close());

// The expected text can depend on earlier rows: `stat` reports size 11 because `ferry times`,
// written before, has 11 characters. One failing row can therefore bring down later ones.
test.each(TOUR)('%s shows a readable result', async (line, expected) => {
  const client = createKxClient({ baseURL: server.services.api, apiKey: server.apiKey });
  const { signal } = new AbortController();
  const { content, tasks } = await dispatchCommand(
    line.replace('TASK', latestTask),
    client,
    { signal },
    { files, allowAdminCommands: true },
  );
  // A row that starts no task keeps the previous id. The status and cancel rows thus both refer to
  // the task of the `add-resource` row, even with `task list` in between.
  latestTask = tasks?.[0]?.id ?? latestTask;
  const view = createElement(CommandResultContent, {
    record: { id: '1', command: line, status: 'success', content },
  });
  // Tags become spaces, not nothing, so that a label and its value in neighbouring elements read
  // as `size 11`. Quotes are restored for the rows that expect JSON, and runs of whitespace are
  // collapsed last because the first step creates them.
  const text = renderToStaticMarkup(view)
    .replace(/<[^>]*>/g, ' ')
    .replaceAll('&quot;', '"')
    .replace(/\s+/g, ' ');
  expect(text).toContain(expected);
});

test('the tour leaves out only clear, which the store handles', () => {
  // The quick commands carry a `kx ` prefix, which is removed before matching. Splitting at spaces
  // breaks quoted values apart, but here only the matched command matters, not its arguments.
  const matches = TOUR.map(([line]) => matchCommand(line.replace(/^kx /, '').split(' '), {}));
  const toured = matches.map((match) => match && 'builtIn' in match && match.builtIn);
  // Compares by identity, so the matcher has to return the very objects in ConsoleCommands. A new
  // command without a row in the tour fails here.
  expect(ConsoleCommands.filter((command) => !toured.includes(command))).toEqual([{ name: 'clear' }]);
});

test('the help lists every command', () => {
  // Administrator commands are allowed, since they would otherwise be filtered out and reported as
  // missing. What this catches is a command that was added without a place in a group.
  const listed = new Set(buildCommandList({ allowAdminCommands: true }).map(({ name }) => name));
  expect(ConsoleCommands.map(({ name }) => name).filter((name) => !listed.has(name))).toEqual([]);
});
