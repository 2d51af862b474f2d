import { CONVERSATIONS } from '../content/conversations';
import {
  addressOf,
  type Conversation,
  momentsOf,
  serverSessionId,
  type ToolCall,
} from '../content/conversations/conversation';
import type { SeedFile } from '../tree/seed-file';

/** A conversation, with the details needed to write its agent's log. */
export interface Session {
  agent: string;
  id: string;
  title?: string;
  /** Empty for chat conversations. */
  cwd: string;
  turns: SessionTurn[];
  startedAt: Date;
  endedAt: Date;
  /** Whether the session is only local, uploaded by the plug-in, or also committed. */
  state: 'local' | 'captured' | 'committed';
  /** The session's id on the server. */
  serverId: string;
}

export interface SessionTurn {
  prompt: string;
  reply: string;
  asked: Date;
  answered: Date;
  recalled: Memory[];
  tools: ToolCall[];
  helper?: string;
}

export interface Memory {
  uri: string;
  text: string;
}

export type MemoryReader = (file: string) => Memory;

/** Reads memories from the server's sample content, so that the agents' recalls match it. */
export function memoryReader(content: SeedFile[]): MemoryReader {
  const texts = new Map(content.map((file) => [file.uri, file.content]));
  return (file) => {
    const uri = addressOf(file);
    const text = texts.get(uri);
    if (text === undefined) throw new Error(`${uri} is not in the sample content`);
    return { uri, text: text.toString().replace(/\s*<!--[\s\S]*$/, '') };
  };
}

export function sessionsOf(agent: string, home: string, now: Date, read: MemoryReader): Session[] {
  return CONVERSATIONS.filter((conversation) => conversation.agent === agent).map((conversation) =>
    sessionOf(conversation, home, now, read),
  );
}

function sessionOf(conversation: Conversation, home: string, now: Date, read: MemoryReader): Session {
  const { agent, id, title, project } = conversation;
  const moments = momentsOf(conversation, now);
  return {
    agent,
    id,
    title,
    cwd: project ? `${home}/work/${project}` : '',
    turns: conversation.turns.map((turn, index) => ({
      ...turn,
      ...moments[index]!,
      recalled: (turn.recalled ?? []).map(read),
      tools: turn.tools ?? [],
    })),
    startedAt: moments[0]!.asked,
    endedAt: moments.at(-1)!.answered,
    state: conversation.learned ? 'committed' : conversation.captured ? 'captured' : 'local',
    serverId: serverSessionId(conversation),
  };
}

/** Returns the time of a tool call, between the turn's prompt and its reply. */
export function momentOfTool({ asked, answered, tools }: SessionTurn, index: number): Date {
  const step = (answered.getTime() - asked.getTime()) / (tools.length + 1);
  return new Date(asked.getTime() + Math.round((index + 1) * step));
}
