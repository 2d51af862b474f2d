/*
 * Turns a conversation into memory files and reports what changed. The user's messages give one
 * event page, and sentences that match a fixed pattern are added to a single preferences page.
 * Both pass through `remember`, which writes the file and records an add or an update; `deletes`
 * stays empty.
 */
import { childOf } from '../tree/address';
import type { Tree } from '../tree/tree';
import { type StoredMessage, textOf } from './stored-message';

/**
 * An add carries `content`, an update carries `before` and `after`.
 */
interface Change {
  uri: string;
  memory_type: string;
  summary: string;
  before?: string;
  after?: string;
  content?: string;
}
export interface MemoryOperations {
  adds: Change[];
  updates: Change[];
  deletes: Change[];
}

// Phrases that mark a lasting preference, in both languages.
const LASTING = /\b(?:remember|prefer|always|never|from now on)\b|记住|偏好|喜欢|以后|总是|不要再/i;
const REQUEST_LENGTH = 200;

/**
 * Stands in for extraction by a language model: the conversation becomes an event, and user sentences that
 * match `LASTING` become preferences.
 */
export function extractMemories(tree: Tree, home: string, messages: StoredMessage[]): MemoryOperations {
  const operations: MemoryOperations = { adds: [], updates: [], deletes: [] };
  const memories = childOf(home, 'memories');
  const asked = messages.filter(({ role }) => role === 'user').map((message) => textOf(message).trim());
  const topic =
    asked
      .find((text) => text !== '')
      ?.split('\n')[0]
      ?.slice(0, 60) ?? 'A conversation';

  const remember = (uri: string, memory_type: string, summary: string, content: string) => {
    // Undefined stands for a file that doesn't exist yet, while an empty file gives an empty
    // string and counts as an update. Equal text makes neither a commit nor an operation.
    const before = tree.find(uri) && tree.text(uri);
    if (before === content) return;
    tree.write(uri, content, { message: `remember ${summary}` });
    if (before === undefined) operations.adds.push({ uri, memory_type, summary, content });
    else operations.updates.push({ uri, memory_type, summary, before, after: content });
  };

  const day = (messages.at(-1)?.created_at ?? new Date().toISOString()).slice(0, 10);
  // The day and the topic form the name, so a later extraction with the same two updates this page
  // instead of adding another.
  const event = childOf(memories, `events/${day}-${fileName(topic)}.md`);
  const requests = asked.map((text) => `- ${text.replace(/\s+/g, ' ').slice(0, REQUEST_LENGTH)}\n`).join('');
  remember(event, 'events', topic, `# ${topic}\n\n${requests}`);

  const preferences = childOf(memories, 'preferences/from-conversations.md');
  const known = tree.find(preferences) ? tree.text(preferences) : '# Preferences from conversations\n\n';
  // The lookbehind keeps the punctuation with its sentence. Sentences already on the page are
  // dropped here, and repeats within the conversation by the `Set` below.
  const lasting = asked
    .flatMap((text) => text.split(/(?<=[.!?。！？])\s*|\n/))
    .map((sentence) => sentence.trim())
    .filter((sentence) => LASTING.test(sentence) && !known.includes(sentence));
  if (lasting.length > 0) {
    const lines = [...new Set(lasting)].map((sentence) => `- ${sentence}\n`).join('');
    remember(preferences, 'preferences', lasting[0]!, known + lines);
  }
  return operations;
}

/**
 * Keeps letters and digits of any script: `Fix the gate!` becomes `fix-the-gate`, and a topic with
 * neither becomes `conversation`.
 */
function fileName(topic: string): string {
  return (
    topic
      .toLowerCase()
      .replace(/[^\p{L}\p{N}]+/gu, '-')
      .replace(/^-|-$/g, '') || 'conversation'
  );
}
