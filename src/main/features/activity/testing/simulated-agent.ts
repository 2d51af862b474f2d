import type { SessionDetail, SessionTurn } from '@shared/sessions';
import { createTurn } from '../parsers/shared/session-turns';
import type { Chance } from './chance';
import { sessionOf } from './sessions';

interface SimulatedTurn {
  prompt: string;
  /** All that the agent has said to it so far. */
  replies: string[];
  startedAt: number;
  completedAt?: number;
}

/** The frequent prompt, and the frequent answer. All others are unique. */
const GO_ON = 'go on';
const DONE = 'Done.';

/**
 * For tests: an agent that writes a log, with unique and with repeated texts. Its times are those of the (faked) system
 * clock, plus `clockLead`.
 */
export class SimulatedAgent {
  readonly turns: SimulatedTurn[] = [];
  /** How often each text was said, also in turns that were undone. */
  readonly said = new Map<string, number>();
  isWorking = false;
  clockLead = 0;
  writtenAt = 0;
  #textCount = 0;

  constructor(
    readonly sessionId: string,
    private readonly chance: Chance,
    private readonly log: {
      /** Without times, every turn gets that of the last write. */
      isUntimed: boolean;
      /** Parsers either join the replies of a turn, or keep the last one. */
      joinsReplies: boolean;
    },
  ) {}

  get latest(): SimulatedTurn {
    return this.turns.at(-1)!;
  }

  ask(): void {
    const prompt = this.chance.isTrue(0.15) ? GO_ON : this.#newText('question');
    this.#write(prompt);
    this.turns.push({ prompt, replies: [], startedAt: this.writtenAt });
    this.isWorking = true;
  }

  /** Says something while it works. */
  remark(): void {
    this.#reply(this.#newText('remark'));
  }

  answer(): void {
    this.#reply(this.chance.isTrue(0.15) ? DONE : this.#newText('answer'));
    this.isWorking = false;
  }

  /** Whether a prompt was sent of which nobody could tell which one it is. */
  static isAmbiguous({ turns }: SessionDetail): boolean {
    return turns.some(({ userPrompt, assistantReply }) => userPrompt === GO_ON && !assistantReply);
  }

  /** Returns the session as a parser reads it from the log now. */
  session(): SessionDetail {
    const { isUntimed, joinsReplies } = this.log;
    const iso = (time: number) => new Date(isUntimed ? this.writtenAt : time).toISOString();
    const turns = this.turns.map(({ prompt, replies, startedAt, completedAt }, index): SessionTurn => {
      const turn = createTurn({ turnIndex: index + 1, userPrompt: prompt, startedAt: iso(startedAt) });
      const assistantReply = joinsReplies ? replies.join('\n\n') : (replies.at(-1) ?? '');
      return { ...turn, assistantReply, ...(completedAt && { completedAt: iso(completedAt) }) };
    });
    const { summary, ...detail } = sessionOf(1);
    const updatedAt = iso(this.writtenAt);
    return { ...detail, turns, summary: { ...summary, id: this.sessionId, updatedAt } };
  }

  #reply(text: string): void {
    this.#write(text);
    this.latest.replies.push(text);
    this.latest.completedAt = this.writtenAt;
  }

  #write(text: string): void {
    this.writtenAt = Date.now() + this.clockLead;
    this.said.set(text, (this.said.get(text) ?? 0) + 1);
  }

  /** Each text has another length, as in reality. */
  #newText(kind: string): string {
    return `${kind} ${++this.#textCount}`.padEnd(12 + this.#textCount, '.');
  }
}
