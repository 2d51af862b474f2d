/*
 * Builds a harness's home folder, whose chats live in one SQLite database instead of a log per
 * session. `database` orders the messages of all chats by age, numbers them and assigns epochs;
 * `journalRows` and `activityRows` then expand each message into what was said and what the agent
 * did. Both carry the same `inbound_seq`, which links the two tables. Session sync rows are
 * derived from the finished journal, so the journal has to be numbered first.
 */
import {
  CHATS,
  type Chat,
  type ChatCall,
  type ChatMessage,
  EPOCHS,
  epochSessionId,
} from '../../content/conversations/chats';
import { hoursBefore } from '../../content/relative-dates';
import type { AgentTraces } from '../agent-traces';
import { type HomeFile, jsonFile } from '../home-file';
import { scoreOf } from '../injected-context';
import { databaseOf } from '../sqlite';

const INSTANCE = '.kx-hollowmere/data/harbour';
const PREFERENCES = '## 语气\n先说结论。\n\n## 发布\n周五不发布。';

/** The managed harness: one database for all its chats. */
export const hollowmere: AgentTraces = {
  id: 'hollowmere',
  files: async ({ home, now }) => [
    ...(await database(now)),
    jsonFile('.kx-hollowmere/config.json', {
      agents: [{ id: 'harbour', kxConfig: `${home}/.quorindale/kxcli.conf` }],
    }),
    { path: `${INSTANCE}/SOUL.md`, content: '# 港口助手\n\n只在有用时说话。闲聊时保持沉默。\n' },
    { path: `${INSTANCE}/preferences/语气.md`, content: '先说结论。\n' },
    {
      path: `${INSTANCE}/playbooks/cancelled-boat.md`,
      content: '1. Say it in the group\n2. Check that refunds started\n3. Name the next boat\n',
    },
    { path: `${INSTANCE}/memories/piers.md`, content: 'Pier 2 closes its office at 21:00.\n' },
  ],
};

/**
 * A message with its chat and the two numbers that depend on all chats together, which is why they
 * are worked out before any rows are built.
 */
interface Inbound {
  chat: Chat;
  message: ChatMessage;
  inboundSeq: number;
  epoch: number;
}

type Row = Record<string, string | number | null>;

async function database(now: Date): Promise<HomeFile[]> {
  // More hours ago means older, so the descending sort puts the oldest message first and gives it
  // 301, the next 302. Messages of equal age keep the order of `CHATS`. The sort works on the new
  // array from `flatMap` and leaves `CHATS` as it was.
  const inbounds = CHATS.flatMap((chat) => chat.messages.map((message) => ({ chat, message })))
    .sort((a, b) => b.message.hoursAgo - a.message.hoursAgo)
    .map(
      (each, index): Inbound => ({ ...each, inboundSeq: 301 + index, epoch: epochAt(each.message.hoursAgo) }),
    );
  // Numbered after flattening, so that `seq` runs without gaps across all messages, from 1. It
  // follows the order of the rows, not `at_ms`.
  const journal = inbounds
    .flatMap((inbound) => journalRows(inbound, now))
    .map((row, index) => ({ seq: 1 + index, ...row }));
  const activities = inbounds.flatMap((inbound) => activityRows(inbound, now));
  const content = await databaseOf({
    cognition_journal: {
      columns:
        'seq INTEGER PRIMARY KEY, epoch INTEGER, kind TEXT, status TEXT, at_ms INTEGER, inbound_seq INTEGER, ' +
        'chat_id TEXT, thread_id TEXT, message_id TEXT, actor TEXT, text TEXT, detail_json TEXT',
      rows: journal,
    },
    activities: {
      columns:
        'id INTEGER PRIMARY KEY, kind TEXT, title TEXT, summary TEXT, inbound_seq INTEGER, status TEXT, ' +
        'detail_json TEXT, occurred_at_ms INTEGER',
      rows: activities.map((row, index) => ({ id: 1 + index, ...row })),
    },
    chat_sources: {
      columns: 'chat_id TEXT PRIMARY KEY, chat_type TEXT, name TEXT, source_ref TEXT',
      rows: CHATS.map(({ id, type, name, source }) => ({
        chat_id: id,
        chat_type: type,
        name,
        source_ref: source,
      })),
    },
    kx_session_sync: {
      columns:
        'epoch INTEGER PRIMARY KEY, session_id TEXT, uri TEXT, synced_seq INTEGER, finalized_seq INTEGER, ' +
        'archived_seq INTEGER, archived_at_ms INTEGER',
      rows: EPOCHS.map(({ number, endedHoursAgo }) => {
        // Needs at least one journal row per epoch: `Math.max` of nothing is `-Infinity`, which is
        // no usable sequence number.
        const last = Math.max(...journal.filter(({ epoch }) => epoch === number).map(({ seq }) => seq));
        // An end of zero hours ago marks the epoch as still running. If its last row is 40, it
        // gets synced 39, finalized -1, archived 0 and no archive time; a closed epoch gets 40 in
        // all three.
        const isOpen = endedHoursAgo === 0;
        return {
          epoch: number,
          session_id: epochSessionId(number),
          uri: `halvet://~/sessions/${epochSessionId(number)}`,
          // In the open epoch, the newest message hasn't been sent yet.
          synced_seq: isOpen ? last - 1 : last,
          finalized_seq: isOpen ? -1 : last,
          archived_seq: isOpen ? 0 : last,
          archived_at_ms: isOpen ? null : hoursBefore(now, endedHoursAgo).getTime(),
        };
      }),
    },
  });
  return content ? [{ path: `${INSTANCE}/hollowmere.sqlite3`, content, changedAt: now }] : [];
}

/**
 * Picks the first epoch that ended after the message, so `EPOCHS` must list older ones first. With
 * ends 50 and 0 hours ago, a message from 60 hours ago falls in the first and one from 30 in the
 * second. The comparison is strict: a message at exactly 0 hours would match no epoch, and the `!`
 * would not stop the resulting error.
 */
const epochAt = (hoursAgo: number) => EPOCHS.find(({ endedHoursAgo }) => endedHoursAgo < hoursAgo)!.number;

/**
 * Derived from the sequence number alone, so the journal and the model input name a message alike:
 * 301 gives `om_301f2c9d1`.
 */
const messageId = (inboundSeq: number) => `om_${inboundSeq}f2c9d1`;

function journalRows({ chat, message, inboundSeq, epoch }: Inbound, now: Date): (Row & { epoch: number })[] {
  const at = hoursBefore(now, message.hoursAgo).getTime();
  const row = (kind: string, at_ms: number, actor: string, text: string, detail: object) => ({
    epoch,
    kind,
    status: 'COMMITTED',
    at_ms,
    inbound_seq: inboundSeq,
    chat_id: chat.id,
    thread_id: null,
    message_id: kind === 'inbound' ? messageId(inboundSeq) : null,
    actor,
    text,
    detail_json: JSON.stringify(detail),
  });
  const event = { senderName: message.from, chatId: chat.id, chatType: chat.type, source: chat.source };
  // The inbound row comes first, then a reaction after 0.9 seconds unless the message is still
  // open, then the replies at 9, 18, 27 seconds and so on.
  return [
    row('inbound', at, message.from, message.text, { event }),
    ...(message.open ? [] : [row('outbound', at + 900, 'harbour', 'OK', { action: 'message.react' })]),
    ...(message.replies ?? []).map((text, index) => ({
      ...row('outbound', at + 9_000 * (index + 1), 'harbour', text, { action: 'message.send' }),
      // Later replies don't refer to the inbound message.
      inbound_seq: index === 0 ? inboundSeq : null,
    })),
  ];
}

function activityRows({ chat, message, inboundSeq }: Inbound, now: Date): Row[] {
  const start = hoursBefore(now, message.hoursAgo).getTime();
  // Here `at` is an offset in milliseconds from the message, unlike in `journalRows`, where the
  // row helper takes an absolute time.
  const row = (kind: string, at: number, summary: string, detail: object): Row => ({
    kind,
    title: kind,
    summary,
    inbound_seq: inboundSeq,
    status: 'OK',
    detail_json: JSON.stringify(detail),
    occurred_at_ms: start + at,
  });
  // The category is the first path segment: `piers/office.md` gives `piers`. Scores come from the
  // position in the list, so the order of `recalled` matters.
  const recalled = (message.recalled ?? []).map((file, index) => ({
    uri: `halvet://~/memories/${file}`,
    category: file.split('/')[0],
    score: scoreOf(index),
  }));
  // Row ids follow this order rather than time. A second call starts at 4,000 ms, yet it gets a
  // lower id than a task created at 2,000 ms.
  return [
    row('memory.attached', 200, `附加 2 份偏好，召回 ${recalled.length} 条记忆`, {
      from: message.from,
      ownerFiles: 2,
      senderFiles: 1,
      search: recalled.length > 0 ? 'hits' : 'none',
      hits: recalled,
    }),
    row('agent.turn_started', 400, 'Turn started', {
      input: modelInput(chat, message, inboundSeq),
      inboundSeqs: [inboundSeq],
      model: 'sample-model',
      runtime: 'harness',
      historyChars: 4_210,
    }),
    ...(message.calls ?? []).flatMap((call, index) =>
      callRows(row, call, `call-${inboundSeq}-${index}`, 1_000 + 3_000 * index),
    ),
    ...(message.task
      ? [row('task.created', 2_000, `t-${inboundSeq} ${message.task}`, { task: `t-${inboundSeq}` })]
      : []),
    ...(message.silent ? [row('delivery.silent', 2_000, message.silent, {})] : []),
  ];
}

/**
 * Takes the caller's `row` helper, which already holds the message's start time and sequence
 * number, so both rows stay tied to that message.
 */
function callRows(
  row: (kind: string, at: number, summary: string, detail: object) => Row,
  { tool, input, output, seconds }: ChatCall,
  toolId: string,
  at: number,
): Row[] {
  const server = tool.startsWith('quorindale_') ? 'quorindale' : 'harness';
  // Started and completed rows are paired by `toolId`. A second call lasting 2 seconds starts at
  // 4,000 ms and completes at 6,000 ms.
  return [
    row('agent.tool_called', at, `MCP Tool ${tool}`, {
      toolName: 'call_mcp_tool',
      input: { ServerName: server, ToolName: tool, Arguments: input },
      toolId,
    }),
    row('agent.tool_completed', at + seconds * 1_000, tool, {
      toolId,
      output: JSON.stringify([{ type: 'text', text: output }]),
      durationMs: seconds * 1_000,
    }),
  ];
}

/** Builds the context that the daemon injects before a message. */
function modelInput({ id, type, source, messages }: Chat, message: ChatMessage, inboundSeq: number): string {
  // `indexOf` compares by identity, so `message` must be the very object held in `messages`. A
  // copy would give -1, and the slice would then take all but the last message as history.
  const before = messages.slice(0, messages.indexOf(message)).map(({ from, text }) => `- ${from}: ${text}`);
  // The first message of a chat has no history, so the whole context block is left out instead of
  // appearing empty.
  const context =
    before.length > 0 ? `[daemon context message_id=${messageId(inboundSeq)}]\n${before.join('\n')}\n\n` : '';
  return (
    `${context}[daemon preferences message_id=${messageId(inboundSeq)}]\n<memory who="owner">\n${PREFERENCES}\n</memory>\n` +
    `[daemon tasks]\n- none\n[chat=${id} source=${source} chat_type=${type}]\n${message.from}: ${message.text}`
  );
}
