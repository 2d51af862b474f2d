/*
 * Writes a session as role-based JSON Lines records and supplies the agent's configuration, memory
 * files and integration. `log` opens with a metadata record and the injected system text, then
 * expands the turns in order; `files` is independent of it, apart from deriving hook state from
 * the same sessions.
 */
import { type AgentTraces, integration, program } from '../agent-traces';
import { jsonLines } from '../home-file';
import { hookState } from '../hook-state';
import { digestBlock, sessionStartBlock } from '../injected-context';

export const hermes: AgentTraces = {
  id: 'hermes',
  log(session, { profile }) {
    const { id, title, turns, startedAt, endedAt } = session;
    const record = (role: string, at: Date, fields: object) => ({
      role,
      timestamp: at.toISOString(),
      ...fields,
    });
    // Call ids restart in each turn: two tools give `call_0` and `call_1`, and the next turn
    // starts at `call_0` again. A result therefore belongs to the nearest preceding call record.
    // That record is written even for a turn without tools, with an empty list.
    const records = [
      record('session_meta', startedAt, { session_id: id, platform: 'skiv', title }),
      record('system', startedAt, { content: sessionStartBlock(profile) }),
      ...turns.flatMap(({ prompt, reply, asked, answered, recalled, tools }) => [
        record('user', asked, { content: prompt }),
        ...(recalled.length > 0 ? [record('system', asked, { content: digestBlock(recalled) })] : []),
        record('assistant', asked, {
          content: '',
          tool_calls: tools.map(({ does, what }, index) => ({
            id: `call_${index}`,
            type: 'function',
            function: { name: does, arguments: JSON.stringify({ target: what }) },
          })),
        }),
        ...tools.map(({ output }, index) =>
          record('tool', asked, { tool_call_id: `call_${index}`, content: output }),
        ),
        record('assistant', answered, { content: reply }),
      ]),
    ];
    return { path: `.hermes/sessions/${id}.jsonl`, content: jsonLines(records), changedAt: endedAt };
  },
  files: ({ sessions }) => [
    ...sessions.flatMap((session) => hookState(session)),
    program('hermes'),
    {
      path: '.hermes/config.yaml',
      content: 'memory:\n  provider: quorindale\nplatforms:\n  skiv:\n    enabled: true\n',
    },
    integration('hermes'),
    { path: '.hermes/SOUL.md', content: '冷静、简短。有人站在雨里时，先处理闸门。\n' },
    { path: '.hermes/memories/piers.md', content: '三号码头的路由器远程重启需要约 4 分钟。\n' },
  ],
};
