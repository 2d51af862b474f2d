/*
 * Produces an agent's session logs, hook state, program entry and plug-in manifests. `log` writes
 * the user's session as timed records: session header, injected instructions, then per turn the
 * prompt, recalled context, tool calls and answer. `files` adds a second, short log beside each
 * session for its helper. Whether a session has a title steers the format of recall, the closing
 * title record and compression.
 */
import { type AgentTraces, CURRENT_PLUGIN, program } from '../agent-traces';
import { type HomeFile, jsonFile, jsonLines } from '../home-file';
import { hookState } from '../hook-state';
import { addressBlock, digestBlock, sessionStartBlock } from '../injected-context';
import { momentOfTool, type Session } from '../session';
import { zstd } from '../zstd';

/**
 * Serves as dependency key, folder under `node_modules` and package name; the three have to agree
 * for the dependency to resolve to the installed package.
 */
const PLUGIN = '@quorindale/dsh-memory-plugin';

export const dsh: AgentTraces = {
  id: 'dsh',
  log(session, { profile }) {
    const { id, cwd, title, turns, startedAt, endedAt } = session;
    const userMessage = (at: Date, source: object, text: string) => ({
      type: 'user/message',
      time: at.getTime(),
      data: { source, content: [{ type: 'text', text }] },
    });
    // Injected text is stored as a user message too, so `source` is what separates it from a
    // prompt, whose kind is `user`.
    const plugin = (form: string) => ({ kind: 'plugin:quorindale-memory', form });
    const records = [
      { type: 'session', id, cwd, time: startedAt.getTime() },
      userMessage(startedAt, plugin('instructions'), sessionStartBlock(profile)),
      ...turns.flatMap((turn) => [
        userMessage(turn.asked, { kind: 'user' }, turn.prompt),
        ...(turn.recalled.length > 0
          ? [
              userMessage(
                turn.asked,
                plugin('recall'),
                title ? digestBlock(turn.recalled) : addressBlock(turn.recalled),
              ),
            ]
          : []),
        ...turn.tools.map(({ does, what }, position) => ({
          type: 'tool/call',
          time: momentOfTool(turn, position).getTime(),
          data: { name: does, input: what },
        })),
        {
          type: 'assistant/message',
          time: turn.answered.getTime(),
          data: {
            message: {
              role: 'assistant',
              content: [
                { type: 'reasoning', text: 'Let me think.' },
                { type: 'text', text: turn.reply },
              ],
            },
          },
        },
      ]),
      ...(title ? [{ type: 'session/title', time: endedAt.getTime(), data: { title } }] : []),
    ];
    // Sessions that ended some days ago are compressed.
    const isPacked = !title;
    // One flag sets both suffix and bytes, which keeps the name truthful about the content. An
    // untitled session `s1` becomes `.dsh/sessions/s1/session.jsonl.zstd`; an empty title counts
    // as untitled.
    const path = `.dsh/sessions/${id}/session.jsonl${isPacked ? '.zstd' : ''}`;
    const text = jsonLines(records);
    return { path, content: isPacked ? zstd(text) : text, changedAt: endedAt };
  },
  // The helper logs are made here because `log` returns a single file per session. `helperLog` is
  // a `const` declared below, so `files` may run only once the module has loaded.
  files: ({ sessions }) => [
    ...sessions.flatMap((session) => [...hookState(session), helperLog(session)]),
    program('dsh'),
    jsonFile('.dsh/profiles/web/package.json', {
      name: 'web',
      dependencies: { [PLUGIN]: `^${CURRENT_PLUGIN}` },
    }),
    jsonFile(`.dsh/profiles/web/node_modules/${PLUGIN}/package.json`, {
      name: PLUGIN,
      version: CURRENT_PLUGIN,
    }),
  ],
};

/** A sub-agent has a session of its own, beside the user's. */
const helperLog = ({ id, cwd, startedAt }: Session): HomeFile => {
  // The helper's records and its file all carry the parent's start time, and the `-helper` suffix
  // keeps its folder apart from the parent's.
  const time = startedAt.getTime();
  const content = [{ type: 'text', text: 'Look for boats that leave one pier at the same time.' }];
  return {
    path: `.dsh/sessions/${id}-helper/session.jsonl`,
    content: jsonLines([
      { type: 'session', id: `${id}-helper`, cwd, time, origin: 'subagent' },
      { type: 'user/message', time, data: { source: { kind: 'user' }, content } },
    ]),
    changedAt: startedAt,
  };
};
