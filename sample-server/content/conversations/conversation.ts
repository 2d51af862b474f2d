import { createHash } from 'node:crypto';

/** A talk with a coding agent: the home directory has its log, the server what was sent of it. */
export interface Conversation {
  agent: string;
  /** The agent's own id of the session. */
  id: string;
  title?: string;
  /** A repository below `~/work`; talks from a chat have none. */
  project?: string;
  /** When it began. */
  hoursAgo: number;
  turns: Turn[];
  /** What the server learned from it. Without it nothing was committed. */
  learned?: Lesson[];
  /** The plug-in has sent the messages, but not yet committed them. */
  captured?: boolean;
}

export interface Turn {
  prompt: string;
  reply: string;
  /** Files that the memory plug-in gave the agent: below the user's memories, or whole addresses. */
  recalled?: string[];
  tools?: ToolCall[];
  /** A sub-agent that was sent off. */
  helper?: string;
}

/** Each agent has its own names for these three. */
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
  /** Below the user's memories. */
  file: string;
  /** The text before, of a file that was changed. */
  before?: string;
}

/** Talks as they are written down, by agent. */
export type Script = Omit<Conversation, 'id' | 'agent'>;

export const conversationsWith = (agent: string, scripts: Script[]): Conversation[] =>
  scripts.map((script) => ({ ...script, agent, id: uuidOf(`${agent} ${script.turns[0]!.prompt}`) }));

export const addressOf = (file: string) => (file.includes('://') ? file : `halvet://~/memories/${file}`);

// Each plug-in marks its sessions, so that two agents can never meet in one.
const SERVER_PREFIXES: Record<string, string> = {
  antigravity: 'ag-',
  'claude-code': 'cc-',
  codebuddy: 'cb-',
  codex: 'cx-',
  copilot: 'cp-',
  cursor: 'cu-',
  dsh: 'dsh-',
  hermes: '',
  kimicode: 'kc-',
  'mosk-cli': 'cx-',
  openclaw: '',
  opencode: 'oc-',
  pi: 'pi-',
  qoder: 'qd-',
  workbuddy: 'import__workbuddy__',
  workspace: '',
  zcode: 'zc-',
};

export const serverSessionId = ({ agent, id }: Conversation) => `${SERVER_PREFIXES[agent]}${id}`;

const SECOND_MS = 1000;
const READING_SECONDS = 95;

export interface Moment {
  asked: Date;
  answered: Date;
}

/** When each turn was asked and answered: long answers take longer, and are read before the next question. */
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
