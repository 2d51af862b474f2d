import type { HalvetBotPart, ToolPart } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { BotStreamEvent, ToolResultEvent } from '../../options/bot-service';

type ReasoningEvent = Extract<BotStreamEvent, { type: 'reasoning' }>;

/** Folds the events of one assistant message into its parts. Unchanged parts keep their identity. */
export class ActivityAccumulator {
  #parts: HalvetBotPart[] = [];
  #iteration = 0;
  #groupCount = 0;
  #groupId: string | undefined;
  readonly #reasoningPositions = new Map<string, number>();

  constructor(readonly turnId: string) {}

  apply(event: BotStreamEvent): void {
    if (event.type === 'reasoning' && this.#continueReasoning(event)) return;
    this.#closeReasoning();
    if (event.type === 'iteration') this.#iteration = event.iteration;
    else if (event.type === 'reasoning') this.#addReasoning(event);
    else if (event.type === 'tool') this.#putTool(event.part);
    else if (event.type === 'tool-result') this.#completeTool(event);
    else if (event.type === 'text' || event.type === 'complete')
      this.#write(event.text, event.type === 'text');
  }

  snapshot() {
    return { parts: [...this.#parts], iteration: this.#iteration };
  }

  /** Returns the parts of a reply that ends now. A tool that has no result by now counts as failed. */
  finish(): HalvetBotPart[] {
    return this.#parts
      .map(withClosedReasoning)
      .map((part) =>
        part.type === 'tool' && (part.status === 'running' || part.status === 'pending')
          ? { ...part, status: 'error' }
          : part,
      );
  }

  #continueReasoning({ id, text, delta }: ReasoningEvent): boolean {
    const position = id === undefined ? this.#parts.length - 1 : (this.#reasoningPositions.get(id) ?? -1);
    const part = this.#parts[position];
    if (part?.type !== 'reasoning' || (id === undefined && !part.running)) return false;
    this.#parts[position] = { ...part, text: delta ? part.text + text : text };
    return true;
  }

  #closeReasoning(): void {
    this.#parts = this.#parts.map(withClosedReasoning);
  }

  #addReasoning({ id, text }: ReasoningEvent): void {
    if (id !== undefined) this.#reasoningPositions.set(id, this.#parts.length);
    this.#parts.push({
      type: 'reasoning',
      text,
      running: true,
      groupId: this.#group(),
      startedAt: Date.now(),
    });
  }

  #putTool(tool: ToolPart): void {
    const known = this.#findTool(tool.id);
    const groupId = known?.groupId ?? this.#group();
    const part = { ...known, ...tool, groupId, startedAt: tool.startedAt ?? known?.startedAt ?? Date.now() };
    if (known) this.#replace(known, part);
    else this.#parts.push(part);
  }

  #completeTool({ id, output, tasks, isError, memoryWritten }: ToolResultEvent): void {
    const tool = this.#findTool(id);
    if (!tool) return;
    const outcome: Partial<ToolPart> = isError
      ? { status: 'error', tasks: undefined }
      : { status: 'completed', tasks, memoryWritten };
    this.#replace(tool, { ...tool, ...outcome, output, completedAt: Date.now() });
  }

  #write(text: string, isDelta: boolean): void {
    this.#groupId = undefined;
    // Some servers end with an empty final text, which must not erase the streamed one.
    if (!text) return;
    const last = this.#parts.at(-1);
    if (last?.type === 'text') this.#replace(last, { ...last, text: isDelta ? last.text + text : text });
    else this.#parts.push({ type: 'text', text });
  }

  #group(): string {
    this.#groupId ??= `${this.turnId}:activity:${this.#groupCount++}`;
    return this.#groupId;
  }

  #findTool(id: string): ToolPart | undefined {
    return this.#parts.find((part): part is ToolPart => part.type === 'tool' && part.id === id);
  }

  #replace(old: HalvetBotPart, part: HalvetBotPart): void {
    this.#parts[this.#parts.lastIndexOf(old)] = part;
  }
}

const withClosedReasoning = (part: HalvetBotPart): HalvetBotPart =>
  part.type === 'reasoning' && part.running ? { ...part, running: false, completedAt: Date.now() } : part;
