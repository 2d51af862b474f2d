import { type TokenSegment, tokenizeToLines } from '../../../syntax/tokenize-to-lines';
import type { TokenizerRequest, TokenizerResponse } from './tokenizer-messages';

export type LineSegments = TokenizerResponse['lines'];

/** This much text tokenises within a frame or two. */
const IMMEDIATE_LENGTH = 8000;

/**
 * The syntax colours of a text. Its head is tokenised at once, so that the first screen comes in colour.
 * A longer text goes to a worker as a whole, because a token may span any number of lines.
 */
export class LineColors {
  /** The immediate colours are the final ones. */
  readonly isComplete: boolean;
  readonly #text: string;
  readonly #language: string;
  readonly #head: TokenSegment[][];
  readonly #listeners = new Map<number, (lines: LineSegments) => void>();
  #worker: Worker | undefined;

  constructor(text: string, language: string) {
    this.#text = text;
    this.#language = language;
    this.isComplete = text.length <= IMMEDIATE_LENGTH;
    const headEnd = this.isComplete ? text.length : text.lastIndexOf('\n', IMMEDIATE_LENGTH);
    this.#head = tokenizeToLines(text.slice(0, Math.max(0, headEnd)), language) ?? [];
  }

  /** The colours of the lines as far as they are known without waiting. */
  immediate(firstLine: number, count: number): LineSegments {
    return this.#head.slice(firstLine, firstLine + count);
  }

  /** Calls `listener` with the final colours of the lines, unless the immediate ones are. */
  request(firstLine: number, count: number, listener: (lines: LineSegments) => void): void {
    if (this.isComplete) return;
    this.#listeners.set(firstLine, listener);
    this.#worker ??= this.#startWorker();
    this.#worker.postMessage({ firstLine, count } satisfies TokenizerRequest);
  }

  dispose(): void {
    this.#worker?.terminate();
    this.#worker = undefined;
  }

  #startWorker(): Worker {
    const worker = new Worker(new URL('./tokenizer.worker.ts', import.meta.url), { type: 'module' });
    worker.onmessage = ({ data }: MessageEvent<TokenizerResponse>) =>
      this.#listeners.get(data.firstLine)?.(data.lines);
    worker.postMessage({ text: this.#text, language: this.#language } satisfies TokenizerRequest);
    return worker;
  }
}
