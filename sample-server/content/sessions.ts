/*
 * Turns scripted conversations into the JSON and JSONL files of session directories, as seed files
 * for the server's tree. Each conversation becomes a flat list of messages, which is then cut into
 * archives, written as one live file or left out. Epochs that have lessons add a memory diff
 * alone, without messages. Times derive from the `now` passed in, and quoted or extracted text
 * comes through `textOf`, so that function has to answer for each URI that a recalled file or a
 * lesson resolves to.
 */
import type { SeedFile } from '../tree/seed-file';
import { CONVERSATIONS } from './conversations';
import { EPOCHS, epochSessionId } from './conversations/chats';
import {
  addressOf,
  type Conversation,
  type Lesson,
  momentsOf,
  serverSessionId,
  type Turn,
} from './conversations/conversation';
import { workspaceConversations } from './conversations/workspace';
import { hoursBefore } from './relative-dates';

/**
 * Counted in turns, while `archives` cuts by messages. A turn gives two messages, so an archive
 * holds at most 80 and never splits a question from its reply.
 */
const TURNS_PER_COMMIT = 40;

/** Returns the text of the file at a URI. */
export type TextOf = (address: string) => string;

/**
 * Builds the sessions that agents have uploaded: live messages, and archives with their extracted memories.
 */
export function sessionFiles(now: Date, textOf: TextOf): SeedFile[] {
  return [
    ...[...CONVERSATIONS, ...workspaceConversations].flatMap((conversation) => {
      const directory = `halvet://~/sessions/${serverSessionId(conversation)}`;
      const messages = messagesOf(conversation, now, textOf);
      // Lessons take precedence: a conversation with `learned` gets archives whatever `captured`
      // says. One with neither yields no file at all.
      if (conversation.learned) return archives(directory, messages, conversation.learned, textOf);
      return conversation.captured ? [messageFile(directory, messages)] : [];
    }),
    // The session that the console's `add-memory` example writes to.
    {
      uri: 'halvet://~/sessions/kx-command-console-demo/messages.jsonl',
      content: '',
      modifiedAt: hoursBefore(now, 2000).toISOString(),
    },
    ...EPOCHS.filter(({ lessons }) => lessons.length > 0).map(({ number, endedHoursAgo, lessons }) =>
      memoryDiff(
        `halvet://~/sessions/${epochSessionId(number)}/history/archive_001`,
        hoursBefore(now, endedHoursAgo).toISOString(),
        lessons,
        textOf,
      ),
    ),
  ];
}

interface Message {
  id: string;
  role: 'user' | 'assistant';
  parts: object[];
  turn_id: string;
  created_at: string;
}

function messagesOf(conversation: Conversation, now: Date, textOf: TextOf): Message[] {
  const moments = momentsOf(conversation, now);
  return conversation.turns.flatMap((turn, index): Message[] => {
    // Turns are numbered from 1, and the message and tool ids extend this id, as in
    // `abcdefgh-1-user`. Only the first eight characters of the conversation's id go in, so they
    // must differ between conversations for the ids to be distinct.
    const turnId = `${conversation.id.slice(0, 8)}-${index + 1}`;
    // Relies on `momentsOf` giving one entry for each turn, in the same order.
    const { asked, answered } = moments[index]!;
    return [
      {
        id: `${turnId}-user`,
        role: 'user',
        parts: askedParts(turn, textOf),
        turn_id: turnId,
        created_at: asked.toISOString(),
      },
      {
        id: `${turnId}-reply`,
        role: 'assistant',
        parts: repliedParts(turn, turnId),
        turn_id: turnId,
        created_at: answered.toISOString(),
      },
    ];
  });
}

function askedParts({ prompt, recalled = [] }: Turn, textOf: TextOf): object[] {
  // The abstract is cut at 120 UTF-16 units, and the type depends only on whether the URI contains
  // `/memories/`.
  const contexts = recalled.map(addressOf).map((uri) => ({
    type: 'context',
    uri,
    context_type: uri.includes('/memories/') ? 'memory' : 'resource',
    abstract: textOf(uri).slice(0, 120),
  }));
  return [{ type: 'text', text: prompt }, ...contexts];
}

function repliedParts({ reply, tools = [] }: Turn, turnId: string): object[] {
  // Calls come before the reply text, in the order they were listed. A `run` tool gets the input
  // `{ command: what }`, any other `{ path: what }`.
  const calls = tools.map((tool, index) => ({
    type: 'tool',
    tool_id: `${turnId}-tool-${index + 1}`,
    tool_name: tool.does,
    tool_status: 'completed',
    tool_input: { [tool.does === 'run' ? 'command' : 'path']: tool.what },
    tool_output: tool.output,
  }));
  return [...calls, { type: 'text', text: reply }];
}

/** A long session has several archives. The extracted memories are recorded in the last one. */
function archives(directory: string, messages: Message[], learned: Lesson[], textOf: TextOf): SeedFile[] {
  const size = 2 * TURNS_PER_COMMIT;
  // 50 turns make 100 messages, so ceil(100 / 80) = 2 archives, with 80 and 20 messages. At least
  // one message is required, because the last one dates the files.
  const count = Math.ceil(messages.length / size);
  // No message waits for a commit since the last one.
  const waiting = {
    uri: `${directory}/messages.jsonl`,
    content: '',
    modifiedAt: messages.at(-1)!.created_at,
  };
  const committed = Array.from({ length: count }, (_, index) => {
    const archive = `${directory}/history/archive_${String(index + 1).padStart(3, '0')}`;
    const part = messages.slice(index * size, (index + 1) * size);
    // Earlier archives still get a diff file, but with empty lists.
    const lessons = index === count - 1 ? learned : [];
    return [messageFile(archive, part), memoryDiff(archive, part.at(-1)!.created_at, lessons, textOf)];
  });
  return [waiting, ...committed.flat()];
}

/**
 * Writes one JSON object on each line, the last line ended too. The list must not be empty, since
 * its last message gives the modification time.
 */
function messageFile(directory: string, messages: Message[]): SeedFile {
  return {
    uri: `${directory}/messages.jsonl`,
    content: messages.map((message) => `${JSON.stringify(message)}\n`).join(''),
    modifiedAt: messages.at(-1)!.created_at,
  };
}

function memoryDiff(archive: string, extractedAt: string, lessons: Lesson[], textOf: TextOf): SeedFile {
  // A lesson with a `before` text carries both versions; a missing or empty one gives just
  // `content`. The type is the first path segment without `.md`, so `notes/a.md` gives `notes` and
  // `notes.md` gives the same.
  const changes = lessons.map(({ file, before }) => {
    const uri = addressOf(file);
    const after = textOf(uri);
    return {
      uri,
      memory_type: file.split('/')[0]!.replace(/\.md$/, ''),
      ...(before ? { before, after } : { content: after }),
    };
  });
  // The presence of the `before` key decides the list, so each change lands in exactly one of adds
  // and updates.
  const diff = {
    archive_uri: archive,
    extracted_at: extractedAt,
    operations: {
      adds: changes.filter((change) => !('before' in change)),
      updates: changes.filter((change) => 'before' in change),
      deletes: [],
    },
  };
  return {
    uri: `${archive}/memory_diff.json`,
    content: JSON.stringify(diff, null, 2),
    modifiedAt: extractedAt,
  };
}
