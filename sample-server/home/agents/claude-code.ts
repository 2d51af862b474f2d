/*
 * Generates the traces of the `claude-code` agent: a linked JSONL log for a session, and the
 * settings, plug-in record, instructions and capture state around it. `rowsOf` builds the log
 * through one closure, `row`, which keeps the uuid of the row made last and a running count, so
 * each call affects the next. `log` then serializes the rows under a folder named after the
 * working directory. `brokenLog` bypasses this path and writes its lines by hand, because some of
 * them must not be valid JSON.
 */
import { hoursBefore } from '../../content/relative-dates';
import { type AgentTraces, CURRENT_PLUGIN, program, type Scene, slugOf } from '../agent-traces';
import { type HomeFile, jsonFile, jsonLines } from '../home-file';
import { hookState } from '../hook-state';
import { recallBlock, sessionStartBlock } from '../injected-context';
import { momentOfTool, type Session, type SessionTurn } from '../session';
import { skillFile } from '../skill-file';

const TOOL_NAMES = { run: 'Bash', read: 'Read', edit: 'Edit' };
const MODEL = 'sample-model';
const HOST_TEXTS = [
  '[Request interrupted by user]',
  '<bash-input>git status</bash-input>',
  '<bash-stdout>nothing to commit</bash-stdout>',
  '<command-name>/model</command-name>\n<command-args></command-args>',
];

export const claudeCode: AgentTraces = {
  id: 'claude-code',

  log(session, scene) {
    const rows = rowsOf(session, scene);
    // `/srv/my-app` becomes the folder `-srv-my-app`, and so does `/srv/my/app`. The folder name
    // thus can't be turned back into a path, but the rows hold the real one in `cwd`, and the
    // session id keeps the file names apart.
    const path = `.claude/projects/${slugOf(session.cwd)}/${session.id}.jsonl`;
    return { path, content: jsonLines(rows), changedAt: session.endedAt };
  },

  // A captured session gets the plug-in's capture record instead of the usual hook state. That
  // record has a fixed path, so a scene should hold at most one captured session; two would give
  // two entries for the same file. Its message count takes a prompt and a reply per turn, so 3
  // turns give 6.
  files: ({ home, now, sessions }) => [
    ...sessions.flatMap((session) =>
      session.state === 'captured' ? lastCapture(session) : hookState(session),
    ),
    brokenLog(home, now),
    program('claude'),
    jsonFile('.claude.json', {
      numStartups: 212,
      theme: 'dark',
      projects: { [`${home}/work/payments-api`]: {} },
    }),
    jsonFile('.claude/settings.json', {
      includeCoAuthoredBy: false,
      permissions: { allow: ['Bash(npm test:*)'] },
    }),
    jsonFile('.claude/plugins/installed_plugins.json', {
      version: 2,
      plugins: {
        'quorindale-memory@quorindale': [
          {
            scope: 'user',
            installPath: `${home}/.claude/plugins/cache/quorindale/quorindale-memory/${CURRENT_PLUGIN}`,
            version: CURRENT_PLUGIN,
            installedAt: hoursBefore(now, 40 * 24).toISOString(),
            lastUpdated: hoursBefore(now, 6 * 24).toISOString(),
          },
        ],
      },
    }),
    {
      path: '.claude/CLAUDE.md',
      content: '# 全局约定\n\n- 先给结论，再给理由\n- 提交前运行测试\n- Never push to main\n',
    },
    { path: '.claude/rules/payments.md', content: '金额一律用分表示，不用小数。\n' },
    {
      path: '.claude/commands/review.md',
      content: 'Review the staged changes. At most five points, the one that costs money first.\n',
    },
    { path: '.claude/commands/发布检查.md', content: '检查今天是否可以发布，并列出未合并的迁移。\n' },
    {
      path: `.claude/projects/${slugOf(`${home}/work/payments-api`)}/memory/MEMORY.md`,
      content: '# payments-api\n\n- 测试数据库在 5433 端口\n- `npm run db:migrate` needs the VPN\n',
    },
    skillFile('.claude/skills', 'commit-message'),
    skillFile('.claude/skills', 'pdf-tables'),
  ],
};

/**
 * Returns the rows in file order: the injected start context, the turns, the host's own rows, and
 * the title if there is one.
 */
function rowsOf(session: Session, { profile }: Scene): object[] {
  let last: string | null = null;
  let count = 0;
  // Every call advances `last` and `count`, so links and numbers follow the order of the calls,
  // not the places of the rows in the returned array. `fields` is spread after the defaults, which
  // lets a caller replace `isSidechain`, but before `uuid` and `timestamp`, which it can't
  // replace.
  const row = (type: string, at: Date, fields: object) => {
    // In an id of UUID form, the first 24 characters end with the last hyphen, so the 12-digit
    // counter fills the final group. The first row ends in `000000000001`.
    const uuid = `${session.id.slice(0, 24)}${String(++count).padStart(12, '0')}`;
    const made = {
      parentUuid: last,
      isSidechain: false,
      userType: 'external',
      cwd: session.cwd,
      sessionId: session.id,
      version: '2.1.14',
      gitBranch: 'main',
      type,
      ...fields,
      uuid,
      timestamp: at.toISOString(),
    };
    last = uuid;
    return made;
  };
  const attachment = (at: Date, hookEvent: string, content: string) =>
    row('attachment', at, {
      attachment: { type: 'hook_additional_context', hookName: hookEvent, hookEvent, content },
    });
  const assistant = (at: Date, content: object[]) =>
    row('assistant', at, { message: { role: 'assistant', type: 'message', model: MODEL, content } });

  const rowsOfTurn = (turn: SessionTurn, index: number): object[] => {
    const { prompt, reply, asked, answered, recalled, tools, helper } = turn;
    // A tool gives two rows with the same time: the call, and a `user` row with its output. The
    // shared id ties them together; the second tool of the first turn gets `toolu_1_2`. A `user`
    // row therefore isn't necessarily a prompt.
    const toolRows = tools.flatMap((tool, position) => {
      const id = `toolu_${index + 1}_${position + 1}`;
      const at = momentOfTool(turn, position);
      const input = tool.does === 'run' ? { command: tool.what } : { file_path: tool.what };
      return [
        assistant(at, [{ type: 'tool_use', id, name: TOOL_NAMES[tool.does], input }]),
        row('user', at, {
          message: {
            role: 'user',
            content: [{ type: 'tool_result', tool_use_id: id, content: tool.output }],
          },
          toolUseResult: { stdout: tool.output, stderr: '' },
        }),
      ];
    });
    // The second row overrides `isSidechain`, which marks its text as the helper's instruction,
    // not something that the user typed.
    const helperRows = helper
      ? [
          assistant(asked, [
            { type: 'tool_use', id: `toolu_${index}_h`, name: 'Task', input: { subagent_type: helper } },
          ]),
          row('user', asked, { isSidechain: true, message: { role: 'user', content: `Work as ${helper}.` } }),
        ]
      : [];
    return [
      row('user', asked, { message: { role: 'user', content: prompt } }),
      ...(recalled.length > 0 ? [attachment(asked, 'UserPromptSubmit', recallBlock(recalled))] : []),
      ...helperRows,
      ...toolRows,
      assistant(answered, [{ type: 'text', text: reply }]),
    ];
  };

  // An untitled session gets no title row at all, so a reader has to find another name for it.
  const title = session.title ? [{ type: 'ai-title', sessionId: session.id, aiTitle: session.title }] : [];
  return [
    attachment(session.startedAt, 'SessionStart', sessionStartBlock(profile)),
    ...session.turns.flatMap(rowsOfTurn),
    // Real logs hold these, too. None of them is a turn, a reply or this session's title.
    ...HOST_TEXTS.map((content) => row('user', session.endedAt, { message: { role: 'user', content } })),
    row('assistant', session.endedAt, {
      message: {
        role: 'assistant',
        model: '<synthetic>',
        content: [{ type: 'text', text: 'No response requested.' }],
      },
    }),
    { type: 'summary', summary: 'Another session', leafUuid: 'of-another-log' },
    ...title,
  ];
}

/** The plug-in stores the last captured session in a separate file. */
const lastCapture = ({ id, turns, serverId, endedAt }: Session): HomeFile[] => [
  jsonFile(
    '.quorindale/state/last-capture.json',
    {
      cc_session_id: id,
      total_message_count: 2 * turns.length,
      turns_captured: turns.length,
      committed: false,
      commit_count: 0,
      kx_session_id: serverId,
      commit_threshold: 8000,
    },
    endedAt,
  ),
];

/** A log truncated by a crash in mid-write. */
function brokenLog(home: string, now: Date): HomeFile {
  const id = '5f0c6a52-77de-4b1e-9a41-0d6a3f9be210';
  // The file time and the row timestamps share this moment, so the log has the same age by either
  // measure.
  const changedAt = hoursBefore(now, 60);
  const row = (type: string, message: object) =>
    JSON.stringify({
      type,
      sessionId: id,
      cwd: `${home}/work/timetable`,
      timestamp: changedAt.toISOString(),
      message,
    });
  // Just the first and the fifth line hold usable records. The second and the last are cut off
  // inside a string, the third consists of NUL characters, and the fourth is valid JSON but not an
  // object. A reader must therefore skip bad lines one at a time: stopping at the first would lose
  // the reply, and reading a property of the parsed `null` would throw.
  const lines = [
    row('user', { role: 'user', content: '导出本周的班次，格式和上次一样。' }),
    '{"type":"assistant","message":{"role":"assist',
    '\0\0\0\0\0\0\0\0',
    'null',
    row('assistant', { role: 'assistant', content: [{ type: 'text', text: '已导出 214 个班次。' }] }),
    '{"type":"user","sessionId":"5f0c6a52-77de-4b1e',
  ];
  // The lines are joined as they are, since serializing them again would turn the fragments into
  // valid JSON strings. No line break follows the last one, as in an interrupted write.
  return {
    path: `.claude/projects/${slugOf(`${home}/work/timetable`)}/${id}.jsonl`,
    content: lines.join('\n'),
    changedAt,
  };
}
