import { setTimeout as delay } from 'node:timers/promises';
import { Refusal } from '../http/refusal';

/** The bot's next step. A tool call includes its result. */
export type Step = { think: string } | { call: string; input: object; result: unknown } | { say: string };
export type Script = (message: string) => Iterable<Step>;

interface BotEvent {
  event: string;
  data: unknown;
}

/** A tool call takes as long as this many words. */
const CALL_WORDS = 12;

/** A text this short is sent whole. */
const TOKEN_LENGTH = 4;

/** One running reply, which can be steered with further messages or stopped. */
export class Reply {
  #inputs: string[];
  #open = true;
  #stopped = new AbortController();

  constructor(
    firstInput: string,
    readonly script: Script,
    readonly wordMs: number,
  ) {
    this.#inputs = [firstInput];
  }

  /** Returns false if the reply is already ending. */
  steer(message: string): boolean {
    if (this.#open) this.#inputs.push(message);
    return this.#open;
  }

  interrupt(): void {
    this.#stopped.abort();
  }

  /** Ends with `response`, or with `interrupt` if stopped. Sends neither once the client has disconnected. */
  async *frames(left: AbortSignal): AsyncGenerator<string> {
    const ended = AbortSignal.any([left, this.#stopped.signal]);
    try {
      for await (const event of this.#events()) {
        yield frame(event);
        await delay(this.wordMs * (event.event === 'tool_call' ? CALL_WORDS : 1), undefined, {
          signal: ended,
        });
      }
    } catch (error) {
      if (left.aborted) throw error;
      const stopped = this.#stopped.signal.aborted;
      if (!stopped && !(error instanceof Refusal)) throw error;
      yield frame(
        stopped ? { event: 'interrupt', data: '' } : { event: 'error', data: (error as Error).message },
      );
    }
    yield 'data: [DONE]\n\n';
  }

  async *#events(): AsyncGenerator<BotEvent> {
    let iteration = 0;
    let answer = '';
    for (let input = this.#inputs.shift(); input !== undefined; input = this.#inputs.shift()) {
      for (const step of this.script(input)) {
        // Handle steering messages first.
        if (this.#inputs.length > 0) break;
        if ('say' in step) {
          answer += step.say;
          for (const data of words(step.say)) yield { event: 'content_delta', data };
          continue;
        }
        answer = '';
        if ('think' in step) {
          iteration += 1;
          yield { event: 'iteration', data: `Iteration ${iteration}` };
          for (const data of words(step.think)) yield { event: 'reasoning_delta', data };
        } else {
          yield { event: 'tool_call', data: `${step.call}(${JSON.stringify(step.input)})` };
          yield { event: 'tool_result', data: step.result };
        }
      }
    }
    this.#open = false;
    yield { event: 'response', data: { content: answer } };
  }
}

function frame(event: BotEvent): string {
  return `data: ${JSON.stringify(event)}\n\n`;
}

/** Splits text into words with their trailing spaces, or into a few characters at a time for Chinese. */
function words(text: string): string[] {
  if (text.length <= TOKEN_LENGTH) return [text];
  return text.match(/[^\s\u3000-\u9fff]+\s*|[\u3000-\u9fff]{1,4}\s*|\s+/g) ?? [];
}
