import type { SessionDetail } from '@shared/sessions';
import { type Fields, fieldsOf, isRecord, recordsIn, textField } from '@shared/untyped-input';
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
import { extractZcodeSessionId } from './shared/session-file-ids';
import {
  applyHookStateToLatestTurn,
  createTurnWorkflow,
  isHeadlessRecallCompressorSession,
} from './shared/session-turns';

interface PromptAndContext {
  prompt: string;
  /** Oldest first. */
  recallBlocks: string[];
  sessionStart: string;
}

interface TurnBucket extends PromptAndContext {
  startedAt: string;
  completedAt?: string;
  replyParts: string[];
  toolCallIds: Set<string>;
}

const WORKING_DIRECTORY = /^\s*- Primary working directory: (.+)$/m;
const TASK_NOTE = /^<task-notification\b/;

/** ZCode logs model calls instead of a conversation, each with all messages so far. */
export function parseZcodeSessionJsonl(input: SessionParseInput): SessionDetail | null {
  const draft = new SessionDraft(input, extractZcodeSessionId(input.filePath));
  let buckets = new Map<string, TurnBucket>();
  for (const call of logRecords(input.jsonlText)) {
    if (call === LOG_CUT) {
      addTurns(draft, buckets.values(), input.hookState);
      buckets = new Map();
      draft.cut();
      continue;
    }
    const turnId = textField(call, 'turnId')?.trim();
    if (!turnId || !isMainTurnCall(call)) continue;
    draft.id = textField(call, 'sessionId')?.trim() || draft.id;
    draft.cwd ||= textField(call, 'cwd')?.trim() || workingDirectoryIn(call);
    const loggedAt = call.timestamp ?? call.createdAt;
    draft.trackTime(toIsoTimestamp(loggedAt ?? call.startedAt, draft.updatedAt));
    const bucket = buckets.get(turnId) ?? startBucket(draft, call);
    buckets.set(turnId, bucket);
    draft.trackTime(toIsoTimestamp(loggedAt ?? call.completedAt, draft.updatedAt));
    if (!call.error && isRecord(call.response)) addResponse(bucket, call.response, draft.updatedAt);
  }
  addTurns(draft, buckets.values(), input.hookState);
  if (draft.turns.length === 0 || isHeadlessRecallCompressorSession(draft.turns)) return null;
  applyHookStateToLatestTurn(draft.turns, input.hookState);
  return draft.finish({ agentId: 'zcode', agentName: 'ZCode', title: '', projectName: 'zcode' });
}

function isMainTurnCall({ type, querySource }: Fields): boolean {
  return (type ?? 'model_io') === 'model_io' && (querySource ?? 'main_turn') === 'main_turn';
}

/** Leaves of a call only what the parser reads, which is a small part of a long session's log. */
export function withoutEarlierMessages(call: Fields): Fields {
  const directory = workingDirectoryIn(call);
  const system = directory ? [{ role: 'system', content: `- Primary working directory: ${directory}` }] : [];
  return { ...call, request: { messages: [...system, ...newMessagesOf(call)] } };
}

function workingDirectoryIn(call: Fields): string {
  const system = messagesOf(call).find(({ role }) => role === 'system');
  return WORKING_DIRECTORY.exec(messageText(system?.content))?.[1]?.trim() ?? '';
}

const messagesOf = ({ request }: Fields) => recordsIn(fieldsOf(request).messages);

/** Only the trailing user messages are new in a request. */
function newMessagesOf(call: Fields): Fields[] {
  const messages = messagesOf(call);
  return messages.slice(messages.findLastIndex(({ role }) => role !== 'user') + 1);
}

function startBucket(draft: SessionDraft, call: Fields): TurnBucket {
  const context = extractZcodePromptAndContext(newMessagesOf(call));
  if (context.sessionStart) {
    draft.sessionStart ??= buildSessionStartInfo(context.sessionStart, draft.updatedAt);
  }
  return { ...context, startedAt: draft.updatedAt, replyParts: [], toolCallIds: new Set() };
}

function extractZcodePromptAndContext(messages: readonly Fields[]): PromptAndContext {
  const found: PromptAndContext = { prompt: '', recallBlocks: [], sessionStart: '' };
  for (const message of messages.toReversed()) {
    const text = messageText(message.content);
    if (hasQuorindaleContext(text)) {
      if (isSessionStartKxContext(text)) found.sessionStart ||= text;
      else found.recallBlocks.unshift(text);
    }
    found.prompt ||= stripInlineSystemTags(text);
  }
  return found;
}

function messageText(content: unknown): string {
  if (typeof content === 'string') return content;
  const blocks = recordsIn(content);
  return blocks
    .map((block) => (block.type === 'text' && typeof block.text === 'string' ? block.text : ''))
    .filter((text) => text.trim())
    .join('\n');
}

function addResponse(bucket: TurnBucket, response: Fields, time: string): void {
  const text = textField(response, 'text')?.trim();
  if (text) {
    bucket.replyParts.push(text);
    bucket.completedAt = time;
  }
  const toolCalls = recordsIn(response.toolCalls);
  for (const { id } of toolCalls) if (id && typeof id === 'string') bucket.toolCallIds.add(id);
}

function addTurns(draft: SessionDraft, buckets: Iterable<TurnBucket>, hookState: HookState | null): void {
  for (const bucket of buckets) {
    if (!bucket.prompt) continue;
    if (TASK_NOTE.test(bucket.prompt)) {
      draft.keepReply();
    } else {
      const start = { ...draft.turnStart(bucket.prompt), startedAt: bucket.startedAt };
      draft.startTurn(createTurnWorkflow({ hookState, ...start }));
    }
    draft.countTools(bucket.toolCallIds.size);
    for (const block of bucket.recallBlocks) draft.takeRecall(block);
    if (bucket.replyParts.length > 0) {
      draft.setReply(bucket.replyParts.join('\n\n'), { time: bucket.completedAt });
    }
  }
}
