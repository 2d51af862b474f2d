/*
 * Turns one session into a JSON Lines transcript, and adds hook state per session and one fixed
 * rule file through `files`. Neither method keeps state; the transcript depends on the session
 * alone.
 */
import { type AgentTraces, slugOf } from '../agent-traces';
import { jsonLines } from '../home-file';
import { hookState } from '../hook-state';
import { recallBlock } from '../injected-context';

/** Uninstalled: its old transcripts and rules are all that is left. */
export const cursor: AgentTraces = {
  id: 'cursor',
  log({ id, cwd, turns, endedAt }) {
    const record = (role: string, at: Date, text: string) => ({
      role,
      timestamp: at.toISOString(),
      cwd,
      message: { content: [{ type: 'text', text }] },
    });
    // A turn gives three records. The two from the assistant share the `answered` time, so only
    // their place in the file tells which came first. With nothing recalled, an empty line stays
    // between timestamp and query.
    const records = turns.flatMap(({ prompt, reply, asked, answered, recalled }) => [
      record(
        'user',
        asked,
        `<timestamp>${asked.toUTCString()}</timestamp>\n${recalled.length > 0 ? recallBlock(recalled) : ''}\n` +
          `<user_query>\n${prompt}\n</user_query>`,
      ),
      record('assistant', answered, '[REDACTED]'),
      record('assistant', answered, reply),
    ]);
    // The slug loses its first character here, and the session id names both folder and file.
    const path = `.cursor/projects/${slugOf(cwd).slice(1)}/agent-transcripts/${id}/${id}.jsonl`;
    return { path, content: jsonLines(records), changedAt: endedAt };
  },
  files: ({ sessions }) => [
    ...sessions.flatMap((session) => hookState(session, session.serverId)),
    {
      path: '.cursor/rules/react.mdc',
      content: '---\nglobs: "**/*.tsx"\n---\n\nComponents take data and callbacks and return markup.\n',
    },
  ],
};
