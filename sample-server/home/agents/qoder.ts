/*
 * Writes a session as JSON Lines records that repeat session id, folder and version, and supplies
 * the agent's plug-in registry and rules. Within `log`, `record` sets the common fields, and
 * `hook` and `says` build on it for injected context and assistant messages. The turns follow the
 * session-start context, and the title comes last.
 */
import { type AgentTraces, CURRENT_PLUGIN, program, slugOf } from '../agent-traces';
import { jsonFile, jsonLines } from '../home-file';
import { hookState } from '../hook-state';
import { recallBlock, sessionStartBlock } from '../injected-context';
import { momentOfTool } from '../session';

/**
 * Must cover each tool kind that a session can hold, as the lookup has no fallback.
 */
const TOOL_NAMES = { run: 'Bash', read: 'Read', edit: 'Edit' };

export const qoder: AgentTraces = {
  id: 'qoder',
  log(session, { profile }) {
    const { id, cwd, title, turns, startedAt, endedAt } = session;
    // `fields` is spread last, so a key of the same name would replace a common one.
    const record = (type: string, at: Date, fields: object) => ({
      type,
      sessionId: id,
      cwd,
      version: '0.9.2',
      timestamp: at.toISOString(),
      ...fields,
    });
    const hook = (at: Date, hookEvent: string, content: string) =>
      record('attachment', at, { attachment: { type: 'hook_additional_context', hookEvent, content } });
    // The title record skips `record` and so has neither time nor session id; the file name is
    // what links it to its session.
    const records = [
      hook(startedAt, 'SessionStart', sessionStartBlock(profile)),
      ...turns.flatMap((turn, index) => {
        // Groups all assistant records of a turn. It counts from 1 while call ids count from 0:
        // the first turn has `group-1` and `call_0_0`.
        const responseGroupId = `group-${index + 1}`;
        const says = (at: Date, content: object[]) =>
          record('assistant', at, { responseGroupId, message: { role: 'assistant', content } });
        return [
          record('user', turn.asked, {
            origin: { kind: 'human' },
            message: { role: 'user', content: [{ type: 'text', text: turn.prompt }] },
          }),
          ...(turn.recalled.length > 0
            ? [hook(turn.asked, 'UserPromptSubmit', recallBlock(turn.recalled))]
            : []),
          ...turn.tools.flatMap((tool, position) => {
            // One moment serves call and result. The result is a `user` record but carries no
            // `origin`, which sets it apart from a typed prompt, marked `human`. `tool_use_id`
            // repeats the call's id, so the two must stay in step.
            const at = momentOfTool(turn, position);
            const toolId = `call_${index}_${position}`;
            return [
              says(at, [
                { type: 'tool_use', id: toolId, name: TOOL_NAMES[tool.does], input: { target: tool.what } },
              ]),
              record('user', at, {
                message: {
                  role: 'user',
                  content: [{ type: 'tool_result', tool_use_id: toolId, content: tool.output }],
                },
              }),
            ];
          }),
          says(turn.answered, [{ type: 'text', text: turn.reply }]),
        ];
      }),
      { type: 'ai-title', aiTitle: title },
    ];
    return {
      path: `.qoder/projects/${slugOf(cwd)}/${id}.jsonl`,
      content: jsonLines(records),
      changedAt: endedAt,
    };
  },
  // The plug-in's install time is the scene's `now`, not a session time.
  files: ({ now, sessions }) => [
    ...sessions.flatMap((session) => hookState(session)),
    program('qodercli'),
    jsonFile('.qoder/plugins/installed_plugins_v2.json', {
      plugins: {
        'quorindale-memory@quorindale': [{ version: CURRENT_PLUGIN, installedAt: now.toISOString() }],
      },
    }),
    { path: '.qoder/AGENTS.md', content: '# 规则\n\n导出的文件要能被表格软件直接打开。\n' },
  ],
};
