/*
 * Generates the traces of two agents, `codex` and `mosk-cli`, which share the rollout log, the
 * title index and the plug-in manifest but keep them under different roots. `rolloutLog` builds
 * the log of a session, and its optional `origin` decides how much the log reveals about who
 * started it. `codex` passes an origin and also sends each turn with a helper through the same
 * function, as a session of its own. Those extra logs come from `files`, because `log` returns a
 * single file per session.
 */
import { uuidOf } from '../../content/conversations/conversation';
import { type AgentTraces, CURRENT_PLUGIN, OLD_PLUGIN, program } from '../agent-traces';
import { type HomeFile, jsonFile, jsonLines } from '../home-file';
import { hookState } from '../hook-state';
import { recallBlock, scoreOf, sessionStartBlock } from '../injected-context';
import { type Memory, momentOfTool, type Session, type SessionTurn } from '../session';
import { skillFile } from '../skill-file';

export const codex: AgentTraces = {
  id: 'codex',
  log: (session, { profile }) => rolloutLog('.codex/sessions', session, profile, BY_USER),
  // The order of the sessions matters: the first gets the current hook state, the others get the
  // older format, so both formats occur as soon as there are two sessions.
  files: ({ home, sessions, profile }) => [
    ...sessions.flatMap((session, index) => [
      ...(index === 0 ? hookState(session) : olderState(session)),
      ...recallScores(session),
      ...subagentLogs(session, profile),
    ]),
    titleIndex('.codex/session_index.jsonl', sessions),
    program('codex'),
    {
      path: '.codex/config.toml',
      content: `model_reasoning_effort = "medium"\n\n[plugins."quorindale-memory@quorindale"]\nenabled = true\n\n[projects."${home}/work/payments-api"]\ntrust_level = "trusted"\n`,
    },
    pluginManifest('.codex', OLD_PLUGIN),
    {
      path: '.codex/AGENTS.md',
      content:
        '# Working with Lin Yue\n\nAnswer in the language of the question. Show the diff, then explain.\n',
    },
    {
      path: '.codex/memories/bank-sandbox.md',
      content: 'Harbour Bank 的沙箱每周一重置，测试数据要重新导入。\n',
    },
    {
      path: '.codex/prompts/explain-query.md',
      content: 'Explain this query plan. Start with the slowest step.\n',
    },
    { path: '.codex/rules/sql.md', content: 'Migrations that lock a table run after 22:00.\n' },
    skillFile('.codex/skills', 'commit-message'),
  ],
};

/** Uses Codex's formats in a different folder. */
export const moskCli: AgentTraces = {
  id: 'mosk-cli',
  log: (session, { profile }) => rolloutLog('.mosk/cli/sessions', session, profile),
  files: ({ sessions }) => [
    // The older session isn't in the index, so its title comes from its log.
    titleIndex('.mosk/cli/session_index.jsonl', sessions.slice(0, 1)),
    program('moskx'),
    { path: '.mosk/moskcli.toml', content: '[plugins."quorindale-memory@quorindale"]\nenabled = true\n' },
    pluginManifest('.mosk', CURRENT_PLUGIN),
    { path: '.mosk/cli/memories/timetable.md', content: '时刻表以码头当地时间保存，不换算时区。\n' },
  ],
};

/**
 * Passing an origin does two things in `rolloutLog`: its fields go into `session_meta`, and each
 * prompt is also logged as a `user_message` event. It's read when `log` runs, after the module has
 * loaded, so it can stand below `codex`.
 */
const BY_USER = { source: 'cli', thread_source: 'user' };

function subagentLogs(session: Session, profile: Memory): HomeFile[] {
  // Names the parent session, so that a reader can tell this log from one that the user started.
  const origin = {
    source: { subagent: { thread_spawn: { parent_thread_id: session.id } } },
    thread_source: 'subagent',
  };
  return session.turns.flatMap((turn, index) => {
    if (!turn.helper) return [];
    // A copy of the session cut down to one turn. The turn index goes into the id, so two helpers
    // of one session have different seeds. Clearing the title suppresses the `thread_name_updated`
    // line, which would otherwise give the parent's title to the helper's log. `endedAt` then
    // serves just as the file time, one second before the reply, so the parent's log is the newer
    // file.
    const own = {
      ...session,
      id: uuidOf(`${session.id} ${index}`),
      title: undefined,
      turns: [turn],
      startedAt: turn.asked,
      endedAt: new Date(turn.answered.getTime() - 1000),
    };
    return rolloutLog('.codex/sessions', own, profile, origin);
  });
}

/** Mosk CLI logs neither the `origin` of a session nor events for what was typed. */
function rolloutLog(root: string, session: Session, profile: Memory, origin?: object): HomeFile {
  const { id, cwd, title, startedAt, endedAt, turns } = session;
  const started = startedAt.toISOString();
  const line = (at: Date, type: string, payload: object) => ({ timestamp: at.toISOString(), type, payload });
  // Each text becomes its own content part, so one message can hold several. Roles other than
  // `assistant`, including `developer`, count as input.
  const message = (at: Date, role: string, ...texts: string[]) =>
    line(at, 'response_item', {
      type: 'message',
      role,
      content: texts.map((text) => ({ type: role === 'assistant' ? 'output_text' : 'input_text', text })),
    });
  // The first `user` message of a turn is a shell command, not the prompt. With an origin, the
  // `user_message` event shows which text was typed; without one, a reader must tell them apart by
  // the `<user_shell_command>` tag.
  const linesOfTurn = (turn: SessionTurn, index: number): object[] => [
    message(turn.asked, 'user', '<user_shell_command>git status</user_shell_command>'),
    message(turn.asked, 'user', turn.prompt),
    ...(origin ? [line(turn.asked, 'event_msg', { type: 'user_message', message: turn.prompt })] : []),
    ...(turn.recalled.length > 0 ? [message(turn.asked, 'developer', recallBlock(turn.recalled))] : []),
    ...(turn.helper
      ? [
          line(
            turn.asked,
            'response_item',
            call(`call_${index}_h`, 'spawn_agent', { task_name: turn.helper }),
          ),
        ]
      : []),
    ...turn.tools.flatMap((tool, position) => {
      const at = momentOfTool(turn, position);
      const callId = `call_${index}_${position}`;
      // The log has one `shell` tool for all three kinds, so the kind survives just in the
      // command: reading `a.sql` becomes `cat a.sql`, and editing it becomes `apply_patch a.sql`.
      const command =
        tool.does === 'run' ? tool.what : `${tool.does === 'read' ? 'cat' : 'apply_patch'} ${tool.what}`;
      return [
        line(at, 'response_item', call(callId, 'shell', { command: ['bash', '-lc', command] })),
        line(at, 'response_item', { type: 'function_call_output', call_id: callId, output: tool.output }),
      ];
    }),
    message(turn.answered, 'assistant', turn.reply),
  ];

  const lines = [
    line(startedAt, 'session_meta', {
      id,
      timestamp: started,
      cwd,
      originator: 'cli',
      cli_version: '0.98.0',
      ...origin,
    }),
    message(
      startedAt,
      'user',
      '<recommended_plugins>\nquorindale-memory\n</recommended_plugins>',
      `<environment_context>\n  <cwd>${cwd}</cwd>\n  <shell>bash</shell>\n</environment_context>`,
    ),
    message(startedAt, 'developer', sessionStartBlock(profile)),
    ...turns.flatMap(linesOfTurn),
    ...(title ? [line(endedAt, 'thread_name_updated', { thread_id: id, thread_name: title })] : []),
  ];
  // The first 19 characters of the ISO string leave out the milliseconds and the `Z`. A start at
  // 09:05:07 UTC gives `09-05-07` in the file name, without colons. The day supplies both the
  // nested year, month and day folders and the name, and it's the UTC day, which can differ from
  // the local one.
  const [day, time] = started.slice(0, 19).split('T') as [string, string];
  const path = `${root}/${day.replaceAll('-', '/')}/rollout-${day}T${time.replaceAll(':', '-')}-${id}.jsonl`;
  return { path, content: jsonLines(lines), changedAt: endedAt };
}

/**
 * `arguments` is a JSON string inside the JSON line, so a reader has to parse it a second time.
 */
const call = (call_id: string, name: string, input: object) => ({
  type: 'function_call',
  name,
  arguments: JSON.stringify(input),
  call_id,
});

/** The state format of an older plug-in, where some turns and no id mean that all were committed. */
const olderState = ({ id, turns, endedAt }: Session): HomeFile[] => [
  jsonFile(
    `.quorindale/codex-plugin-state/${id}.json`,
    { kxSessionId: null, capturedTurnCount: turns.length },
    endedAt,
  ),
];

const titleIndex = (path: string, sessions: Session[]): HomeFile => ({
  path,
  content: jsonLines(
    sessions.map(({ id, title, endedAt }) => ({ id, thread_name: title, updated_at: endedAt.toISOString() })),
  ),
});

const pluginManifest = (root: string, version: string): HomeFile =>
  jsonFile(`${root}/plugins/cache/quorindale/quorindale-memory/${version}/.codex-plugin/plugin.json`, {
    name: 'quorindale-memory',
    version,
    description: 'Memory across sessions',
  });

/**
 * Turn folders count from 1 and keep the turn's place in the session: if just the third turn
 * recalled something, `turn-3` is the only folder. The score comes from the place in the list, so
 * the order of `recalled` matters.
 */
function recallScores({ id, turns, endedAt }: Session): HomeFile[] {
  return turns.flatMap(({ recalled }, index) =>
    recalled.length > 0
      ? [
          jsonFile(
            `.quorindale/codex-plugin-state/kx-usage/${id}/turn-${index + 1}/recall.json`,
            { recalled: recalled.map(({ uri }, place) => ({ uri, score: scoreOf(place) })) },
            endedAt,
          ),
        ]
      : [],
  );
}
