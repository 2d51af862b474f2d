/*
 * Generates the traces of the `copilot` agent: an event log for a session, and the configuration,
 * instructions and hook state that go with it. `log` wraps each step in the same envelope of type,
 * data and timestamp, and writes the events between a start event and a closing one with the
 * title. Recalled memories get no event of their own but are stored beside the prompt that they
 * were added to.
 */
import { type AgentTraces, integration } from '../agent-traces';
import { jsonFile, jsonLines } from '../home-file';
import { hookState } from '../hook-state';
import { recallBlock, sessionStartBlock } from '../injected-context';
import { momentOfTool } from '../session';

const TOOL_NAMES = { run: 'bash', read: 'view', edit: 'edit' };

/** Detected by its configuration alone, since it has no program. */
export const copilot: AgentTraces = {
  id: 'copilot',
  log(session, { profile }) {
    const { id, cwd, title, turns, startedAt, endedAt } = session;
    const event = (type: string, at: Date, data: object) => ({ type, data, timestamp: at.toISOString() });
    const events = [
      event('session.start', startedAt, {
        sessionId: id,
        copilotVersion: '1.0.7',
        context: { cwd, branch: 'main' },
      }),
      event('hook.end', startedAt, {
        hookType: 'sessionStart',
        additionalContext: sessionStartBlock(profile),
      }),
      ...turns.flatMap((turn, index) => {
        // Built once and used twice: the message lists the requests, and each completion event
        // repeats an id from it. The second tool of the first turn gets `call_0_1`.
        const toolRequests = turn.tools.map(({ does, what }, position) => ({
          toolCallId: `call_${index}_${position}`,
          name: TOOL_NAMES[does],
          arguments: { target: what },
        }));
        // `content` keeps the prompt as typed, while `transformedContent` puts the recalled
        // memories in front of it; without memories, the two are equal. A reader that wants the
        // user's words must take `content`. The message with the tool requests has no text and is
        // left out for a turn without tools, so the reply is the last event of a turn.
        return [
          event('user.message', turn.asked, {
            content: turn.prompt,
            transformedContent:
              turn.recalled.length > 0 ? `${recallBlock(turn.recalled)}\n\n${turn.prompt}` : turn.prompt,
          }),
          ...(toolRequests.length > 0
            ? [event('assistant.message', turn.asked, { content: '', toolRequests })]
            : []),
          ...toolRequests.map(({ toolCallId }, position) =>
            event('tool.execution_complete', momentOfTool(turn, position), { toolCallId, success: true }),
          ),
          event('assistant.message', turn.answered, { content: turn.reply, toolRequests: [] }),
        ];
      }),
      event('session.info', endedAt, { title }),
    ];
    return {
      path: `.copilot/session-state/${id}/events.jsonl`,
      content: jsonLines(events),
      changedAt: endedAt,
    };
  },
  files: ({ sessions }) => [
    ...sessions.flatMap((session) => hookState(session, session.serverId)),
    integration('copilot'),
    jsonFile('.copilot/hooks/quorindale-copilot.json', { version: 1, hooks: { userPromptSubmitted: [] } }),
    jsonFile('.copilot/config.json', { banner: 'never', trusted_folders: [] }),
    {
      path: '.copilot/copilot-instructions.md',
      content: 'Prefer the plain element over a library component.\n',
    },
    { path: '.copilot/instructions/颜色.md', content: '晚点用橙色，停航用红色。\n' },
  ],
};
