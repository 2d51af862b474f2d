import { basename } from 'node:path';
import type { SessionDetail } from '@shared/sessions';
import { type Fields, fieldsOf, isRecord, numberField, textField } from '@shared/untyped-input';
import type { HookState, SessionParseInput } from './session-parse-input';
import { buildSessionStartInfo, CONTEXT_TAG, isSessionStartKxContext } from './shared/injected-context';
import { LOG_CUT, logRecords } from './shared/log-records';
import { isoFromMs } from './shared/log-times';
import { extractTextFromContent } from './shared/message-content';
import { titleFrom } from './shared/prompt-text';
import { parseQuorindaleContextMemories } from './shared/recalled-memories';
import { SessionDraft } from './shared/session-draft';
import { logFolderName } from './shared/session-file-ids';
import {
  captureByPolicy,
  createTurn,
  isHeadlessRecallCompressorSession,
  recallFromHookState,
  replaceRecallOfTurn,
  withHookState,
} from './shared/session-turns';

const MEMORY_PLUGIN = 'plugin:quorindale-memory';

export function parseDshSessionJsonl(input: SessionParseInput): SessionDetail | null {
  const draft = new SessionDraft(input, logFolderName(input.filePath) || basename(input.filePath));
  let title = '';
  // A fork begins with what its parent's log held.
  let isOfParent = false;
  for (const record of logRecords(input.jsonlText)) {
    if (record === LOG_CUT) {
      draft.cut();
      isOfParent = false;
      continue;
    }
    if (isOfParent) {
      isOfParent = record.type !== 'session/end-seed';
      continue;
    }
    const ms = numberField(record, 'time') ?? numberField(record, 'createdAt');
    draft.updatedAt = (ms && isoFromMs(ms)) || draft.updatedAt;
    switch (record.type) {
      case 'session':
        if (record.origin === 'subagent') return null;
        isOfParent = record.isSeeded === true;
        draft.id = textField(record, 'id') || draft.id;
        draft.cwd = textField(record, 'cwd') ?? draft.cwd;
        draft.startedAt = draft.updatedAt;
        if (typeof record.title === 'string') title = titleFrom(record.title);
        break;
      case 'session/title':
        title = titleFrom(fieldsOf(record.data).title) || title;
        break;
      case 'tool/call':
        draft.countTools(1);
        break;
      case 'user/message':
        readUserMessage(draft, fieldsOf(record.data), input.hookState);
        break;
      case 'assistant/message':
        readReply(draft, fieldsOf(record.data));
    }
  }
  const latest = draft.turns.at(-1);
  if (!latest || isHeadlessRecallCompressorSession(draft.turns)) return null;
  latest.commit = withHookState(latest.commit, input.hookState);
  recallFromHookState(latest, input.hookState);
  return draft.finish({ agentId: 'dsh', agentName: 'DeepSeek Harness', title, projectName: 'dsh' });
}

function readUserMessage(draft: SessionDraft, data: Fields, hookState: HookState | null): void {
  const text = extractTextFromContent(data.content).text.trim();
  if (!text) return;
  const { kind, form } = fieldsOf(data.source);
  if (kind === MEMORY_PLUGIN || text.includes(CONTEXT_TAG)) {
    if (form === 'instructions' || isSessionStartKxContext(text)) {
      draft.sessionStart = buildSessionStartInfo(text, draft.updatedAt);
    } else if (draft.current) {
      replaceRecallOfTurn(draft.current, parseQuorindaleContextMemories(text), text);
    }
  } else if (!kind || kind === 'user') {
    draft.startTurn(createTurn(draft.turnStart(text), captureByPolicy(hookState)));
  }
}

function readReply(draft: SessionDraft, data: Fields): void {
  const content = isRecord(data.message) ? data.message.content : data.content;
  const { text, toolUses } = extractTextFromContent(withoutReasoning(content));
  draft.countTools(toolUses);
  if (text.trim()) draft.setReply(text.trim());
}

const withoutReasoning = (content: unknown) =>
  Array.isArray(content) ? content.filter((block) => fieldsOf(block).type !== 'reasoning') : content;
