import { createHash } from 'node:crypto';
import { AGENTS } from '@shared/agents';

/**
 * A conversation with a coding agent. Its log goes into the home directory, and its uploaded part to the
 * server.
 */
export interface Conversation {
  agent: string;
  /** The agent's own id of the session. */
  id: string;
  title?: string;
  /** A repository below `~/work`. Chat conversations have none. */
  project?: string;
  /** When it began. */
  hoursAgo: number;
  turns: Turn[];
  /** The memories that the server extracted. If absent, the session was never committed. */
  learned?: Lesson[];
  /** The plug-in has sent the messages, but not yet committed them. */
  captured?: boolean;
}

export interface Turn {
  prompt: string;
  reply: string;
  /** The files that the memory plug-in recalled, relative to the user's memories or as full URIs. */
  recalled?: string[];
  tools?: ToolCall[];
  /** The name of a sub-agent that was started. */
  helper?: string;
}

/** A generic tool call. Each agent has its own names for the three kinds. */
export interface ToolCall {
  does: 'run' | 'read' | 'edit';
  /** A command or a file. */
  what: string;
  output: string;
}

export const run = (what: string, output: string): ToolCall => ({ does: 'run', what, output });
export const read = (what: string, output: string): ToolCall => ({ does: 'read', what, output });
export const edit = (what: string): ToolCall => ({ does: 'edit', what, output: 'saved' });

export interface Lesson {
  /** Relative to the user's memories. */
  file: string;
  /** The previous text, if the file was updated. */
  before?: string;
}

/** A conversation as written in the sample files, without its id and agent. */
export type Script = Omit<Conversation, 'id' | 'agent'>;

export const conversationsWith = (agent: string, scripts: Script[]): Conversation[] =>
  scripts.map((script) => ({ ...script, agent, id: uuidOf(`${agent} ${script.turns[0]!.prompt}`) }));

export const addressOf = (file: string) => (file.includes('://') ? file : `halvet://~/memories/${file}`);

// Each plug-in prefixes its session ids, so that two agents never share one.
const SERVER_PREFIXES = new Map<string, string>([
  ...Object.entries(AGENTS).map(
    ([agent, { sessionIdPrefixes: prefixes }]) => [agent, prefixes === 'none' ? '' : prefixes[0]] as const,
  ),
  // This agent has no plug-in: its sessions were imported.
  ['workbuddy', 'import__workbuddy__'],
]);

export const serverSessionId = ({ agent, id }: Conversation) => `${SERVER_PREFIXES.get(agent) ?? ''}${id}`;

const SECOND_MS = 1000;
const READING_SECONDS = 95;

export interface Moment {
  asked: Date;
  answered: Date;
}

/** Computes each turn's prompt and reply times. Long replies take longer to write and to read. */
export function momentsOf({ hoursAgo, turns }: Conversation, now: Date): Moment[] {
  let at = now.getTime() - hoursAgo * 3600 * SECOND_MS;
  return turns.map((turn) => {
    const asked = new Date(at);
    const working = 6 + turn.reply.length / 12 + (turn.tools?.length ?? 0) * 9 + (turn.helper ? 40 : 0);
    at += Math.round(working) * SECOND_MS;
    const answered = new Date(at);
    at += READING_SECONDS * SECOND_MS;
    return { asked, answered };
  });
}

export function uuidOf(text: string): string {
  const hex = createHash('sha1').update(text).digest('hex');
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-a${hex.slice(17, 20)}-${hex.slice(20, 32)}`;
}
