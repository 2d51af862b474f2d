/*
 * Generates the traces of the `antigravity` agent: a JSONL transcript for a session, plus a stub
 * program, plug-in files, instructions and hook state. For a session, `stepsOf` lays out the
 * events in their order, and `transcript` numbers and serializes them. `harnessRun` sends its own
 * steps through the same `transcript`, so both kinds of log share one row format. It's called from
 * `files` rather than `log`, since it belongs to no session of the scene.
 */
import { hoursBefore } from '../../content/relative-dates';
import { type AgentTraces, CURRENT_PLUGIN, program, type Scene } from '../agent-traces';
import { type HomeFile, jsonFile, jsonLines } from '../home-file';
import { hookState } from '../hook-state';
import { recallBlock, sessionStartBlock } from '../injected-context';
import type { Session } from '../session';

interface Step {
  source: string;
  type: string;
  content: string;
  at: Date;
  tool_calls?: object[];
}

const TOOL_NAMES = { run: 'run_command', read: 'view_file', edit: 'replace_file_content' };
const PLUGIN = '.gemini/config/plugins/quorindale-memory';

export const antigravity: AgentTraces = {
  id: 'antigravity',
  log: (session, scene) => ({
    path: `.gemini/antigravity-cli/brain/${session.id}/.system_generated/logs/transcript_full.jsonl`,
    content: transcript(stepsOf(session, scene)),
    changedAt: session.endedAt,
  }),
  files: ({ home, now, sessions }) => [
    ...sessions.flatMap((session) => hookState(session)),
    harnessRun(home, now),
    program('agy'),
    jsonFile(`${PLUGIN}/plugin.json`, { name: 'quorindale-memory', version: CURRENT_PLUGIN }),
    jsonFile(`${PLUGIN}/hooks.json`, { hooks: { PreInvocation: [{ command: 'node scripts/recall.mjs' }] } }),
    jsonFile(`${PLUGIN}/mcp_config.json`, { mcpServers: { quorindale: { command: 'kx', args: ['mcp'] } } }),
    { path: '.gemini/GEMINI.md', content: '# 记忆\n\n浏览器截图保存到 `drafts/`，不要提交。\n' },
    { path: '.gemini/config/rules/browser.md', content: 'Close every tab that you opened.\n' },
    {
      path: '.gemini/config/workflows/screenshots.md',
      content: '1. 打开预览\n2. 截图\n3. 与上一版并排比较\n',
    },
  ],
};

/**
 * The array position becomes `step_index`, counted from 0, so callers must pass the steps in their
 * final order. `at` is taken out before the spread, so that the row holds the time just once, as
 * `created_at`.
 */
const transcript = (steps: Step[]) =>
  jsonLines(
    steps.map(({ at, ...step }, step_index) => ({
      step_index,
      ...step,
      status: 'DONE',
      created_at: at.toISOString(),
    })),
  );

function stepsOf({ cwd, turns, startedAt, endedAt }: Session, { profile }: Scene): Step[] {
  const note = (at: Date, content: string): Step => ({
    source: 'SYSTEM_SDK',
    type: 'SYSTEM_MESSAGE',
    content,
    at,
  });
  // A turn gives three steps, or four if memories were recalled: the prompt, the recall note, the
  // tool calls and the reply. A session with one such turn therefore has 2 + 4 + 1 = 7 steps, and
  // the checkpoint gets index 6. The tool step is written even without tools or a helper, with an
  // empty `tool_calls`.
  return [
    note(startedAt, `The user's machine runs Linux.\nActive Workspaces:\n- ${cwd}\n`),
    note(startedAt, sessionStartBlock(profile)),
    ...turns.flatMap(({ prompt, reply, asked, answered, recalled, tools, helper }): Step[] => [
      {
        source: 'USER_EXPLICIT',
        type: 'USER_INPUT',
        content: `<USER_REQUEST>\n${prompt}\n</USER_REQUEST>`,
        at: asked,
      },
      ...(recalled.length > 0 ? [note(asked, recallBlock(recalled))] : []),
      {
        source: 'MODEL',
        type: 'PLANNER_RESPONSE',
        content: '',
        at: asked,
        tool_calls: [
          ...tools.map(({ does, what }) => ({ name: TOOL_NAMES[does], args: { Target: what } })),
          ...(helper ? [{ name: 'invoke_subagent', args: { Role: helper } }] : []),
        ],
      },
      { source: 'MODEL', type: 'PLANNER_RESPONSE', content: reply, at: answered },
    ]),
    { source: 'SYSTEM', type: 'CHECKPOINT', content: 'Conversation saved.', at: endedAt },
  ];
}

/** A run that the managed harness started, which must not be listed as the user's session. */
function harnessRun(home: string, now: Date): HomeFile {
  const at = hoursBefore(now, 5);
  const content = transcript([
    {
      source: 'SYSTEM',
      type: 'SYSTEM_MESSAGE',
      content: `App Data Directory: ${home}/.kx-hollowmere/data/harbour/workers/1`,
      at,
    },
    { source: 'USER_EXPLICIT', type: 'USER_INPUT', content: '[task t12] 整理上周退款', at },
    { source: 'MODEL', type: 'PLANNER_RESPONSE', content: '表格已生成。', at },
  ]);
  // Both the folder (`antigravity`, not `antigravity-cli`) and the file name differ from those
  // that `log` uses.
  return {
    path: '.gemini/antigravity/brain/0b7d2c1e-5a90-4f13-8c6b-2f1f0a9d7e31/.system_generated/logs/transcript.jsonl',
    content,
    changedAt: at,
  };
}
