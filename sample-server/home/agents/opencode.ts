/*
 * Puts all sessions into one SQLite database that holds two layouts side by side, so there is no
 * `log` per session. `database` adds a child session to each one, then fills the older tables
 * through `messagesOf` and the newer ones through `entriesOf`. The older layout splits a message
 * into rows of parts, while the newer keeps the content in a single JSON value. The newest session
 * and its child appear in the newer tables only.
 */
import { type AgentTraces, CURRENT_PLUGIN, program, type Scene } from '../agent-traces';
import { type HomeFile, jsonFile } from '../home-file';
import { hookState } from '../hook-state';
import { recallBlock } from '../injected-context';
import type { Session, SessionTurn } from '../session';
import { databaseOf } from '../sqlite';

/**
 * `parentId` is optional so that top-level sessions and children fit in one array and share
 * `sessionRow`.
 */
interface ChildSession extends Session {
  parentId?: string;
}

const TIMES = 'time_created INTEGER, time_updated INTEGER';
/**
 * Both session tables use these columns, which lets `sessionRow` serve either layout.
 */
const SESSION_COLUMNS = `id TEXT PRIMARY KEY, parent_id TEXT, directory TEXT, title TEXT, version TEXT, ${TIMES}`;

export const opencode: AgentTraces = {
  id: 'opencode',
  files: async (scene) => [
    ...scene.sessions.flatMap((session) => hookState(session)),
    ...(await database(scene)),
    program('opencode'),
    jsonFile('.config/opencode/opencode.json', { plugin: ['quorindale'], theme: 'system' }),
    jsonFile('.config/opencode/plugins/quorindale/package.json', {
      name: 'quorindale',
      version: CURRENT_PLUGIN,
    }),
    { path: '.config/opencode/AGENTS.md', content: 'Explain a query plan before you change an index.\n' },
  ],
};

/** Version 2 has copied the sessions of version 1 into new tables, and then written the newest one. */
async function database({ sessions: own, now }: Scene): Promise<HomeFile[]> {
  // Parent and child stand next to each other: sessions `a` and `b` give `a`, `a_survey`, `b`,
  // `b_survey`.
  const sessions = own.flatMap((session) => [session, surveyOf(session)]);
  // Taken by position, so the scene has to list its sessions from oldest to newest.
  const newest = own.at(-1);
  // Checking the parent id as well drops the newest session's child along with it. From the four
  // above, `a` and `a_survey` remain.
  const earlier = sessions.filter(({ id, parentId }: ChildSession) => ![id, parentId].includes(newest?.id));
  // `messagesOf` runs once for messages and once for parts. Its ids are built from session, turn
  // and role, so both runs agree and the parts find their message: `msg_a_0_user` owns
  // `prt_msg_a_0_user_0`. The empty session joins as a finished row because it has no `turns` to
  // walk through.
  const content = await databaseOf({
    session: { columns: SESSION_COLUMNS, rows: [...earlier.map(sessionRow), emptySession(now)] },
    message: {
      columns: `id TEXT PRIMARY KEY, session_id TEXT, ${TIMES}, data TEXT`,
      rows: earlier.flatMap((session) => messagesOf(session).map(({ parts, ...row }) => row)),
    },
    part: {
      columns: `id TEXT PRIMARY KEY, message_id TEXT, session_id TEXT, ${TIMES}, data TEXT`,
      rows: earlier.flatMap((session) =>
        messagesOf(session).flatMap(({ id, session_id, time_created, parts }) =>
          parts.map((part, index) => ({
            id: `prt_${id}_${index}`,
            message_id: id,
            session_id,
            time_created,
            time_updated: time_created,
            data: JSON.stringify(part),
          })),
        ),
      ),
    },
    session_v2: { columns: SESSION_COLUMNS, rows: [...sessions.map(sessionRow), emptySession(now)] },
    session_message: {
      columns:
        'id TEXT PRIMARY KEY, session_id TEXT, type TEXT, seq INTEGER, time_created INTEGER, data TEXT',
      rows: sessions.flatMap(entriesOf),
    },
  });
  // The database is as recent as the session that ended last. `map` has made a new array, so
  // sorting doesn't reorder the rows. Without sessions the result is undefined.
  const changedAt = sessions.map(({ endedAt }) => endedAt).sort((a, b) => b.getTime() - a.getTime())[0];
  return content ? [{ path: '.local/share/opencode/opencode.db', content, changedAt }] : [];
}

/** A sub-agent's session. */
const surveyOf = (session: Session): ChildSession => ({
  ...session,
  id: `${session.id}_survey`,
  parentId: session.id,
  turns: session.turns.slice(0, 1),
});

/**
 * Reads no turns, which is what allows `emptySession` to pass a partial object. An untitled
 * session gets a title made from its start time, and a top-level one a null parent.
 */
const sessionRow = ({ id, parentId, cwd, title, startedAt, endedAt }: ChildSession) => ({
  id,
  parent_id: parentId ?? null,
  directory: cwd,
  title: title ?? `New session - ${startedAt.toISOString()}`,
  version: '1.1.9',
  time_created: startedAt.getTime(),
  time_updated: endedAt.getTime(),
});

/** A session without messages. */
const emptySession = (now: Date) =>
  sessionRow({ id: 'ses_empty', cwd: '/tmp', startedAt: now, endedAt: now } as Session);

function messagesOf({ id: session_id, turns }: Session) {
  return turns.flatMap((turn, index) => {
    // `parts` travels with the row but isn't a column, so the caller strips it before insertion.
    const row = (role: string, at: Date, parts: object[]) => ({
      id: `msg_${session_id}_${index}_${role}`,
      session_id,
      time_created: at.getTime(),
      time_updated: at.getTime(),
      data: JSON.stringify({ role }),
      parts,
    });
    return [row('user', turn.asked, askedParts(turn)), row('assistant', turn.answered, repliedParts(turn))];
  });
}

/** The messages of a session in version 2, which has no parts. */
function entriesOf({ id: session_id, turns }: Session) {
  const entries = turns.flatMap(({ prompt, reply, asked, answered, recalled, tools }) => {
    const entry = (type: string, at: Date, data: object) => ({ type, at, data });
    // Tool calls are embedded in the assistant's entry here, with their output as a list of text
    // items, where `repliedParts` stores a plain string.
    const toolCalls = tools.map(({ does, what, output }, index) => ({
      type: 'tool',
      id: `call_${index}`,
      name: does,
      state: { status: 'completed', input: { target: what }, content: [{ type: 'text', text: output }] },
    }));
    return [
      entry('user', asked, { text: prompt, files: [] }),
      ...(recalled.length > 0 ? [entry('synthetic', asked, { text: recallBlock(recalled) })] : []),
      entry('assistant', answered, {
        content: [{ type: 'reasoning', text: 'Let me think.' }, ...toolCalls, { type: 'text', text: reply }],
      }),
    ];
  });
  // Numbered after all turns are flattened, so `seq` runs through the whole session and makes the
  // id unique. A turn with recalled memories takes three numbers, one without takes two: 0 to 2,
  // then 3 and 4.
  return entries.map(({ type, at, data }, seq) => ({
    id: `msg_${session_id}_${seq}`,
    session_id,
    type,
    seq,
    time_created: at.getTime(),
    data: JSON.stringify(data),
  }));
}

/**
 * Everything except the prompt is marked `synthetic`, the sole sign that the user didn't type it.
 * Recalled memories come before the prompt.
 */
function askedParts({ prompt, recalled }: SessionTurn): object[] {
  const added = (text: string) => ({ type: 'text', text, synthetic: true });
  return [
    ...(recalled.length > 0 ? [added(recallBlock(recalled))] : []),
    { type: 'text', text: prompt },
    added('Called the Read tool with the following input: {"filePath":"README.md"}'),
  ];
}

/**
 * Call ids restart at `call_0` in each message, so they identify a call only together with its
 * message.
 */
const repliedParts = ({ reply, tools }: SessionTurn): object[] => [
  { type: 'step-start' },
  ...tools.map(({ does, what, output }, index) => ({
    type: 'tool',
    callID: `call_${index}`,
    tool: does,
    state: { status: 'completed', input: { target: what }, output },
  })),
  { type: 'text', text: reply },
];
