/**
 * Who wrote what an agent logs as a message of the user. That decides whether a turn begins, and to which
 * prompt the agent's response belongs.
 */
type Speaker =
  /** A turn begins. */
  | 'user'
  /** A reminder, the text of a skill or the end of a task: the response belongs to the last prompt. */
  | 'program'
  /** A member of the agent's team: the response is added to the answer. */
  | 'team'
  /** Another session, a heartbeat or a scheduled run: the response belongs to no prompt. */
  | 'other';

export interface UserMessage {
  speaker: Speaker;
  /** What the user typed, without anything that was wrapped around it. Empty for other speakers. */
  typed: string;
}

/** For messages in which either the user or the program speaks. */
export function typedOrProgram(typed: string): UserMessage {
  return { speaker: typed ? 'user' : 'program', typed };
}
