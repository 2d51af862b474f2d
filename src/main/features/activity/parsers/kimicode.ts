import type { SessionDetail } from '@shared/sessions';
import { type Fields, fieldsOf, isRecord, textField } from '@shared/untyped-input';
import type { HookState, SessionParseInput } from './session-parse-input';
import {
  buildSessionStartInfo,
  hasQuorindaleContext,
  isSessionStartKxContext,
} from './shared/injected-context';
import { LOG_CUT, logRecords } from './shared/log-records';
import { toIsoTimestamp } from './shared/log-times';
import { stripInlineSystemTags } from './shared/prompt-text';
import { SessionDraft } from './shared/session-draft';
import { extractKimiSessionId } from './shared/session-file-ids';
import {
  applyHookStateToLatestTurn,
  createTurnWorkflow,
  isHeadlessRecallCompressorSession,
} from './shared/session-turns';

interface TurnParts {
  userText: string;
  assistantText: string;
  recallBlocks: string[];
  toolCalls: number;
  startedAt: string;
  completedAt?: string;
}

/** Parts of a message that a hook or a skill wrote. */
const HOST_PART_SOURCES: ReadonlySet<unknown> = new Set(['user prompt submit hook', 'skill activation']);

/** Placeholder id for a turn that hasn't begun. */
const UNANSWERED = 'unanswered';

/** A wire log names a turn only after its prompt, so prompts and recalls wait for the next turn id. */
export function parseKimicodeSessionJsonl(input: SessionParseInput): SessionDetail | null {
  const draft = new SessionDraft(input, extractKimiSessionId(input.filePath));
  let wire = new Wire(draft);
  for (const record of logRecords(input.jsonlText)) {
    if (record === LOG_CUT) {
      wire.finish(input.hookState);
      wire = new Wire(draft);
      draft.cut();
      continue;
    }
    draft.id = textField(record, 'sessionId')?.trim() || draft.id;
    draft.cwd ||= textField(record, 'cwd')?.trim() ?? '';
    draft.trackTime(toIsoTimestamp(record.timestamp ?? record.createdAt ?? record.time, draft.updatedAt));
    wire.read(record);
  }
  wire.finish(input.hookState);
  if (draft.turns.length === 0 || isHeadlessRecallCompressorSession(draft.turns)) return null;
  applyHookStateToLatestTurn(draft.turns, input.hookState);
  return draft.finish({ agentId: 'kimicode', agentName: 'Kimi Code', title: '', projectName: 'kimicode' });
}

/** One unbroken stretch of a wire log. */
class Wire {
  readonly #turns = new Map<string, TurnParts>();
  readonly #turnOfStep = new Map<string, string>();
  #pendingPrompt: { text: string; time: string } | null = null;
  #pendingRecalls: string[] = [];

  constructor(private readonly draft: SessionDraft) {}

  read(record: Fields): void {
    const event = fieldsOf(record.event);
    switch (record.type) {
      case 'context.append_message':
        this.#readMessage(fieldsOf(record.message));
        break;
      case 'turn.prompt':
        this.#readPrompt(record);
        break;
      case 'turn.ended':
        this.#complete(idOf(record.turnId) ?? idOf(event.turnId));
        break;
      case 'context.append_loop_event':
        this.#readLoopEvent(event, idOf(record.turnId));
    }
  }

  /** Turns the stretch into turns of the session. */
  finish(hookState: HookState | null): void {
    const { draft } = this;
    if (this.#pendingPrompt) this.#attach(UNANSWERED);
    for (const parts of this.#turns.values()) {
      const userPrompt = stripInlineSystemTags(parts.userText);
      if (!userPrompt) continue;
      const start = { ...draft.turnStart(userPrompt), startedAt: parts.startedAt };
      const turn = createTurnWorkflow({ hookState, ...start });
      turn.execCommandCount = parts.toolCalls;
      draft.startTurn(turn);
      for (const block of parts.recallBlocks) draft.takeRecall(block);
      const reply = stripInlineSystemTags(parts.assistantText);
      if (reply) draft.setReply(reply, { time: parts.completedAt });
    }
  }

  /** Newer versions log a prompt only here, with its turn. Older ones repeat the message before it. */
  #readPrompt(record: Fields): void {
    if (!isTyped(record)) return;
    if (!this.#pendingPrompt) this.#awaitTurn(this.#splitContent(record.input));
    const turnId = idOf(record.turnId);
    if (turnId) this.#attach(turnId);
  }

  #readMessage(message: Fields): void {
    if (message.role !== 'user') return;
    const prompt = this.#splitContent(message.content);
    if (!isTyped(message)) return;
    if (hasQuorindaleContext(prompt)) this.#takeContext(prompt);
    this.#awaitTurn(prompt);
  }

  /** Returns the user's own text and records the context that the host added. */
  #splitContent(content: unknown): string {
    if (!Array.isArray(content)) return typeof content === 'string' ? content : '';
    const userTexts: string[] = [];
    for (const part of content) {
      const text = partText(part);
      const isHostPart = HOST_PART_SOURCES.has(fieldsOf(fieldsOf(part).meta).source);
      if (!isHostPart && text.trim()) userTexts.push(text);
      if (isHostPart && hasQuorindaleContext(text)) this.#takeContext(text);
    }
    return userTexts.join('\n');
  }

  #takeContext(text: string): void {
    if (!this.draft.sessionStart && isSessionStartKxContext(text)) {
      this.draft.sessionStart = buildSessionStartInfo(text, this.draft.updatedAt);
    } else {
      this.#pendingRecalls.push(text);
    }
  }

  #awaitTurn(prompt: string): void {
    const text = stripInlineSystemTags(prompt);
    if (text) this.#pendingPrompt = { text, time: this.draft.updatedAt };
  }

  #readLoopEvent(event: Fields, recordTurnId: string | undefined): void {
    const stepId = textField(event, 'stepUuid') ?? textField(event, 'uuid');
    const ownTurnId = idOf(event.turnId);
    if (stepId && ownTurnId) this.#turnOfStep.set(stepId, ownTurnId);
    const turnId = ownTurnId ?? this.#turnOfStep.get(textField(event, 'stepUuid') ?? '');
    const { type, text } = fieldsOf(event.part);
    if (event.type === 'turn.ended') {
      this.#complete(ownTurnId ?? recordTurnId);
    } else if (event.type === 'content.part' && type === 'text' && typeof text === 'string') {
      const turn = this.#complete(turnId);
      turn.assistantText = joinLines(turn.assistantText, text);
    } else if (event.type === 'tool.call' && turnId && idOf(event.toolCallId) && textField(event, 'name')) {
      this.#complete(turnId).toolCalls++;
    }
  }

  #complete(turnId: string | undefined): TurnParts {
    const turn = this.#attach(turnId);
    turn.completedAt = this.draft.updatedAt;
    return turn;
  }

  /** Finds or starts the turn, and attaches the pending prompts and recalls to it. */
  #attach(turnId = String(this.#turns.size)): TurnParts {
    const prompt = this.#pendingPrompt;
    const turn = this.#turns.get(turnId) ?? {
      userText: '',
      assistantText: '',
      recallBlocks: [],
      toolCalls: 0,
      startedAt: prompt?.time ?? this.draft.updatedAt,
    };
    this.#turns.set(turnId, turn);
    if (prompt) turn.userText = joinLines(turn.userText, prompt.text);
    for (const block of this.#pendingRecalls) turn.recallBlocks.push(block);
    this.#pendingPrompt = null;
    this.#pendingRecalls = [];
    return turn;
  }
}

/** Notes of the program have another origin, such as "background_task". */
function isTyped({ origin }: Fields): boolean {
  return (textField(fieldsOf(origin), 'kind') || 'user') === 'user';
}

function joinLines(before: string, text: string): string {
  return before ? `${before}\n${text}` : text;
}

function partText(part: unknown): string {
  if (typeof part === 'string') return part;
  return isRecord(part) && typeof part.text === 'string' ? part.text : '';
}

function idOf(value: unknown): string | undefined {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : undefined;
}
