import { CONVERSATIONS } from '../content/conversations';
import {
  addressOf,
  type Conversation,
  momentsOf,
  serverSessionId,
  type ToolCall,
} from '../content/conversations/conversation';
import type { SeedFile } from '../tree/seed-file';

/** A conversation as its agent's log has to tell it. */
export interface Session {
  agent: string;
  id: string;
  title?: string;
  /** Empty for talks from a chat. */
  cwd: string;
  turns: SessionTurn[];
  startedAt: Date;
  endedAt: Date;
  /** Whether the plug-in has sent it to the server, or already had memories made of it. */
  state: 'local' | 'captured' | 'committed';
  /** Its id there. */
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

/** Reads what the server's sample content says, so that agents remember what is really there. */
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

/** Between the question and the answer: when the tool at that position was used. */
export function momentOfTool({ asked, answered, tools }: SessionTurn, index: number): Date {
  const step = (answered.getTime() - asked.getTime()) / (tools.length + 1);
  return new Date(asked.getTime() + Math.round((index + 1) * step));
}
