import { ValueStore } from '@ui-base/state/value-store';
import type { RenderResult } from 'mermaid';
import type { StreamStatus } from '../slot-types';
import { enqueueMermaidRender } from './render-queue';

export interface DiagramRequest {
  code: string;
  /** Compared by identity. */
  config: Record<string, unknown>;
  streamStatus: StreamStatus;
  /** False while the source is shown instead of the diagram. */
  visible: boolean;
  throttleMs: number;
}

export interface DiagramState {
  result?: RenderResult;
  failed?: boolean;
  pending: boolean;
}

export interface DiagramListener {
  /** The request is for another diagram than the one before it. */
  onReplace(): void;
  onError(error: unknown, code: string): void;
}

let instanceCount = 0;

/** Keeps the picture of one diagram up to date while its source streams in. */
export class DiagramRenderer {
  readonly state = new ValueStore<DiagramState>({ pending: true });
  readonly #listener: DiagramListener;
  readonly #instance = ++instanceCount;
  #renderCount = 0;
  /** Rises whenever the renders under way become useless. */
  #generation = 0;
  #newest: DiagramRequest | undefined;
  #lastStart = -Infinity;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(listener: DiagramListener) {
    this.#listener = listener;
  }

  request(request: DiagramRequest): void {
    const previous = this.#newest;
    const isReplaced = previous !== undefined && !continues(previous, request);
    this.#newest = request;
    clearTimeout(this.#timer);
    if (isReplaced || previous?.visible !== request.visible) this.#generation++;
    if (isReplaced) this.#listener.onReplace();
    this.state.set({
      result: isReplaced ? undefined : this.state.getSnapshot().result,
      pending: request.visible,
    });
    if (!request.visible) return;
    const wait =
      request.streamStatus === 'done' ? 0 : this.#lastStart + request.throttleMs - performance.now();
    if (wait > 0) this.#timer = setTimeout(() => this.#render(request), wait);
    else void this.#render(request);
  }

  stop(): void {
    this.#generation++;
    clearTimeout(this.#timer);
  }

  async #render(request: DiagramRequest): Promise<void> {
    this.#lastStart = performance.now();
    const generation = this.#generation;
    const isWanted = () => generation === this.#generation;
    const isNewest = () => request === this.#newest;
    const isFinal = () => isWanted() && isNewest() && request.streamStatus === 'done';
    const id = `agentic-markdown-mermaid-${this.#instance}-${++this.#renderCount}`;
    try {
      const outcome = await enqueueMermaidRender({
        id,
        code: request.code,
        config: request.config,
        isNewest,
        isWanted,
      });
      if (outcome === 'invalid') throw new Error('Invalid Mermaid syntax');
      // The queue answers in order, so an older picture can't replace a newer one.
      if (outcome !== 'stale' && isWanted()) this.state.set({ result: outcome, pending: !isFinal() });
    } catch (error) {
      // A diagram that is still arriving is expected to be invalid now and then.
      if (!isFinal()) return;
      this.state.set({ failed: true, pending: false });
      this.#listener.onError(error, request.code);
    }
  }
}

/** Whether the new request only adds to the previous one, or drops the first characters of the closing fence. */
function continues(previous: DiagramRequest, next: DiagramRequest): boolean {
  if (previous.config !== next.config) return false;
  const before = previous.code.replace(/\n$/, '');
  const after = next.code.replace(/\n$/, '');
  if (after.startsWith(before)) return true;
  const closesFence = previous.streamStatus === 'loading' && next.streamStatus === 'done';
  return closesFence && before.startsWith(after) && /^\s*[`~][`~\s]*$/.test(before.slice(after.length));
}
