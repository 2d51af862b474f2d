/*
 * Generates the traces of two agents, `codebuddy` and `workbuddy`, which share one log format and
 * differ in the root folder of their logs. `projectLog` does the work for both: it turns each turn
 * into flat records, adds a title record and serializes the result. Apart from the logs,
 * `codebuddy` also has a program, settings and hook state, while `workbuddy` contributes no other
 * files.
 */
import { type AgentTraces, integration, program, slugOf } from '../agent-traces';
import { type HomeFile, jsonLines } from '../home-file';
import { hookState } from '../hook-state';
import { digestBlock } from '../injected-context';
import { momentOfTool, type Session, type SessionTurn } from '../session';
import { skillFile } from '../skill-file';

const TOOL_NAMES = { run: 'Bash', read: 'Read', edit: 'Edit' };

export const codebuddy: AgentTraces = {
  id: 'codebuddy',
  log: (session) => projectLog('.codebuddy/projects', session),
  files: ({ sessions }) => [
    ...sessions.flatMap((session) => hookState(session)),
    program('codebuddy'),
    integration('codebuddy'),
    { path: '.codebuddy/CLAUDE.md', content: '# 规则\n\n界面文字先写中文，再写英文。\n' },
    skillFile('.codebuddy/skills', 'release-train'),
  ],
};

/** Uses the same log format. Its sessions reach the server only through the client. */
export const workbuddy: AgentTraces = {
  id: 'workbuddy',
  log: (session) => projectLog('.workbuddy/projects', session),
  files: () => [],
};

function projectLog(root: string, session: Session): HomeFile {
  const { id, cwd, title, turns, endedAt } = session;
  // Times are numbers of milliseconds, not ISO strings. The session id and the folder are repeated
  // in each record, so a record can be assigned without reading the others.
  const record = (at: Date, type: string, fields: object) => ({
    id: `${type}-${at.getTime()}`,
    timestamp: at.getTime(),
    type,
    ...fields,
    sessionId: id,
    cwd,
  });
  const recordsOfTurn = (turn: SessionTurn): object[] => {
    const { prompt, reply, asked, answered, recalled, tools, helper } = turn;
    // Includes its own line break, so that a turn without recalled memories leaves no blank line
    // in the text.
    const memories = recalled.length > 0 ? `${digestBlock(recalled)}\n` : '';
    // The typed prompt shares one text with the reminder and the memories. A reader has to take it
    // out of `<user_query>`, or the injected text would pass for the user's words.
    const text = `<system-reminder>今天是工作日。</system-reminder>\n${memories}<user_query>${prompt}</user_query>`;
    return [
      record(asked, 'message', { role: 'user', content: [{ type: 'input_text', text }] }),
      ...tools.flatMap((tool, position) => {
        const at = momentOfTool(turn, position);
        // Ties a result to its call within the turn. The count starts again at 0 in the next turn.
        const callId = `call-${position}`;
        return [
          record(at, 'function_call', {
            callId,
            name: TOOL_NAMES[tool.does],
            arguments: JSON.stringify({ target: tool.what }),
          }),
          record(at, 'function_call_result', {
            callId,
            status: 'completed',
            output: { type: 'text', text: tool.output },
          }),
        ];
      }),
      ...(helper
        ? [
            record(asked, 'function_call', {
              name: 'DeferExecuteTool',
              arguments: JSON.stringify({ toolName: helper }),
            }),
          ]
        : []),
      record(answered, 'message', { role: 'assistant', content: [{ type: 'output_text', text: reply }] }),
    ];
  };
  const records = [...turns.flatMap(recordsOfTurn), record(endedAt, 'ai-title', { aiTitle: title })];
  return { path: `${root}/${slugOf(cwd)}/${id}.jsonl`, content: jsonLines(records), changedAt: endedAt };
}
