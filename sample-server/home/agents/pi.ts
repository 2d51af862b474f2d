/*
 * Serves two agents that share one log format. Each `log` picks its own path and leaves the
 * records to `treeLog`, so a change there affects both. Their `files` stay separate and add hook
 * state, program entry and settings.
 */
import { type AgentTraces, CURRENT_PLUGIN, program, slugOf } from '../agent-traces';
import { type HomeFile, jsonFile, jsonLines } from '../home-file';
import { hookState } from '../hook-state';
import { recallBlock, sessionStartBlock } from '../injected-context';
import { type Memory, momentOfTool, type Session } from '../session';

/**
 * Maps the session's neutral tool kinds to the names this log format uses; a new kind needs an
 * entry here, or its name would be undefined.
 */
const TOOL_NAMES = { run: 'bash', read: 'read', edit: 'edit' };

export const pi: AgentTraces = {
  id: 'pi',
  log: (session, { profile }) => {
    // Colons and dots give way to hyphens, since some file systems reject colons: `08:30:00.000Z`
    // becomes `08-30-00-000Z`. The start time leads the name, so files sort by age.
    const started = session.startedAt.toISOString().replace(/[:.]/g, '-');
    return treeLog(
      `.pi/agent/sessions/-${slugOf(session.cwd)}--/${started}_${session.id}.jsonl`,
      session,
      profile,
    );
  },
  files: ({ sessions }) => [
    ...sessions.flatMap((session) => hookState(session)),
    program('pi'),
    {
      path: '.pi/agent/extensions/quorindale/index.ts',
      content: "export { default } from 'quorindale-pi-extension';\n",
    },
    jsonFile('.pi/agent/extensions/quorindale/package.json', { name: 'quorindale', version: CURRENT_PLUGIN }),
    { path: '.pi/agent/AGENTS.md', content: '`go test ./...` before every commit.\n' },
  ],
};

export const openclaw: AgentTraces = {
  id: 'openclaw',
  log: (session, { profile }) =>
    treeLog(`.openclaw/agents/main/sessions/${session.id}.jsonl`, session, profile),
  files: ({ sessions }) => [
    ...sessions.flatMap((session) => hookState(session)),
    program('openclaw'),
    jsonFile('.openclaw/openclaw.json', { plugins: { slots: { contextEngine: 'quorindale' } } }),
    {
      path: '.openclaw/MEMORY.md',
      content: '# Memory\n\nStaging may be cleaned without asking, production never.\n',
    },
    { path: '.openclaw/SOUL.md', content: 'Calm. Says what it is about to delete.\n' },
  ],
};

function treeLog(path: string, session: Session, profile: Memory): HomeFile {
  const { id, cwd, title, turns, startedAt, endedAt } = session;
  const message = (at: Date, role: string, content: unknown) => ({
    type: 'message',
    timestamp: at.toISOString(),
    message: { role, content },
  });
  // Order carries the conversation: header, injected system text, turns, and last the session's
  // name, stamped with the end time. Recalled memories have no record of their own but precede the
  // prompt in the same text, separated by a blank line.
  const records = [
    { type: 'session', version: 3, id, timestamp: startedAt.toISOString(), cwd },
    message(startedAt, 'system', sessionStartBlock(profile)),
    ...turns.flatMap((turn, index) => [
      message(turn.asked, 'user', [
        {
          type: 'text',
          text: turn.recalled.length > 0 ? `${recallBlock(turn.recalled)}\n\n${turn.prompt}` : turn.prompt,
        },
      ]),
      ...turn.tools.flatMap((tool, position) => {
        // Call and result share this moment, so their order in the file shows which came first.
        // The id joins turn and position, such as `call_1_0` for the first tool of the second
        // turn, and stays unique within the session.
        const at = momentOfTool(turn, position);
        const toolCall = {
          type: 'toolCall',
          id: `call_${index}_${position}`,
          name: TOOL_NAMES[tool.does],
          arguments: { target: tool.what },
        };
        return [
          message(at, 'assistant', [toolCall]),
          message(at, 'toolResult', [{ type: 'text', text: tool.output }]),
        ];
      }),
      message(turn.answered, 'assistant', [{ type: 'text', text: turn.reply }]),
    ]),
    { type: 'session_info', timestamp: endedAt.toISOString(), name: title },
  ];
  // The change time matches the last record, as both use `endedAt`.
  return { path, content: jsonLines(records), changedAt: endedAt };
}
