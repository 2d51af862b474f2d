/*
 * Writes a session as the event log of its main agent, and a one-record log for a second agent in
 * the same session folder. `log` builds events with small helpers that add type, time and working
 * directory, then hands them to `wireLog`, which fixes the path. `files` uses `wireLog` too and
 * adds hook state, plug-in manifests and global instructions.
 */
import { type AgentTraces, CURRENT_PLUGIN, program, slugOf } from '../agent-traces';
import { type HomeFile, jsonFile, jsonLines } from '../home-file';
import { hookState } from '../hook-state';
import { recallBlock, sessionStartBlock } from '../injected-context';
import { momentOfTool, type Session } from '../session';

export const kimicode: AgentTraces = {
  id: 'kimicode',
  log: (session, { profile }) => {
    const { cwd, turns, startedAt, endedAt } = session;
    const record = (type: string, at: Date, fields: object) => ({
      type,
      time: at.getTime(),
      cwd,
      ...fields,
    });
    // Injected context has the role `user` as well; the `injection` origin keeps it distinct from
    // what the user typed, which goes through `begun`.
    const injected = (at: Date, text: string) =>
      record('context.append_message', at, {
        message: {
          role: 'user',
          origin: { kind: 'injection' },
          content: [{ type: 'text', text, meta: { source: 'user prompt submit hook' } }],
        },
      });
    const begun = (at: Date, text: string, kind: string, turnId: number) =>
      record('turn.prompt', at, { input: [{ type: 'text', text }], origin: { kind }, turnId });
    const loop = (at: Date, event: object) => record('context.append_loop_event', at, { event });
    // The closing background task counts as a turn of its own. User turns are numbered from 0, so
    // after two of them (0 and 1) `turns.length` gives it the free number 2.
    const records = [
      record('metadata', startedAt, { protocol_version: '1.4' }),
      injected(startedAt, sessionStartBlock(profile)),
      ...turns.flatMap((turn, turnId) => {
        const { prompt, reply, asked, answered, recalled, tools } = turn;
        // Ties the turn's tool calls and reply to its `step.begin` event. The turn number makes it
        // unique within a session; across sessions it rests on the first eight characters of the
        // id.
        const stepUuid = `${session.id.slice(0, 8)}-step-${turnId}`;
        return [
          begun(asked, prompt, 'user', turnId),
          ...(recalled.length > 0 ? [injected(asked, recallBlock(recalled))] : []),
          loop(asked, { type: 'step.begin', turnId, uuid: stepUuid }),
          ...tools.map((tool, position) =>
            loop(momentOfTool(turn, position), {
              type: 'tool.call',
              stepUuid,
              toolCallId: `call_${turnId}_${position}`,
              name: tool.does,
              args: { target: tool.what },
            }),
          ),
          loop(answered, { type: 'content.part', turnId, stepUuid, part: { type: 'text', text: reply } }),
          loop(answered, { type: 'turn.ended', turnId }),
        ];
      }),
      begun(endedAt, 'Background task bash-1 has completed.', 'background_task', turns.length),
    ];
    // `main` must differ from the agent name used in `files`, or the two logs of a session would
    // have the same path.
    return wireLog(session, 'main', records);
  },
  files: ({ sessions }) => [
    ...sessions.flatMap((session) => [
      ...hookState(session),
      wireLog(session, 'checker', [
        { type: 'turn.prompt', input: 'Look for boats that leave one pier at the same time.' },
      ]),
    ]),
    program('kimi'),
    jsonFile('.kimi-code/plugins/installed.json', { plugins: [{ id: 'quorindale-memory', enabled: true }] }),
    jsonFile('.kimi-code/plugins/managed/quorindale-memory/kimi.plugin.json', {
      name: 'quorindale-memory',
      version: CURRENT_PLUGIN,
    }),
    { path: '.kimi-code/AGENTS.md', content: '# 全局指令\n\n修改数据文件之前先备份。\n' },
  ],
};

/**
 * Both agents' files take the session's end as their change time.
 */
const wireLog = ({ id, cwd, endedAt }: Session, agent: string, records: object[]): HomeFile => ({
  path: `.kimi-code/sessions/${slugOf(cwd)}/${id}/agents/${agent}/wire.jsonl`,
  content: jsonLines(records),
  changedAt: endedAt,
});
