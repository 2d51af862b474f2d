import type { SessionDetail } from '@shared/sessions';
import { type Fields, textField } from '@shared/untyped-input';
import type { HookState, SessionParseInput } from './session-parse-input';
import { hasQuorindaleContext } from './shared/injected-context';
import { toIsoTimestamp } from './shared/log-times';
import { extractTextFromContent } from './shared/message-content';
import { stripInlineSystemTags, titleFrom } from './shared/prompt-text';
import { SessionDraft } from './shared/session-draft';
import { logFileName } from './shared/session-file-ids';
import {
  applyHookStateToLatestTurn,
  createTurnWorkflow,
  isHeadlessRecallCompressorSession,
} from './shared/session-turns';

export function parseHermesSessionJsonl(input: SessionParseInput): SessionDetail | null {
  const draft = new SessionDraft(input, logFileName(input.filePath));
  let title = '';
  let platform = '';
  for (const record of draft.read(input.jsonlText)) {
    draft.trackTime(toIsoTimestamp(record.timestamp ?? record.created_at, draft.updatedAt));
    switch (record.role) {
      case 'session_meta':
        readSessionMeta(draft, record);
        title = titleFrom(record.title) || title;
        platform = textField(record, 'platform')?.trim() || platform;
        break;
      case 'system':
        readSystemMessage(draft, record);
        break;
      case 'user':
        readUserMessage(draft, record, input.hookState);
        break;
      case 'assistant':
        readReply(draft, record);
    }
  }
  if (draft.turns.length === 0 || isHeadlessRecallCompressorSession(draft.turns)) return null;
  applyHookStateToLatestTurn(draft.turns, input.hookState);
  return draft.finish({
    agentId: 'hermes',
    agentName: 'Hermes Agent',
    title,
    // Many sessions come from a chat platform and have no folder.
    projectName: platform || 'hermes',
  });
}

function readSessionMeta(draft: SessionDraft, meta: Fields): void {
  draft.id = textField(meta, 'session_id')?.trim() || draft.id;
  draft.cwd = textField(meta, 'cwd')?.trim() || draft.cwd;
  if (textField(meta, 'timestamp')?.trim()) draft.startedAt = draft.updatedAt;
}

function readSystemMessage(draft: SessionDraft, message: Fields): void {
  const text = extractTextFromContent(message.content).text.trim();
  if (hasQuorindaleContext(text)) draft.takeContext(text);
}

function readUserMessage(draft: SessionDraft, message: Fields, hookState: HookState | null): void {
  const text = extractTextFromContent(message.content).text.trim();
  const prompt = stripInlineSystemTags(text);
  const context = hasQuorindaleContext(text) ? text : '';
  if (prompt) {
    draft.startTurn(createTurnWorkflow({ hookState, ...draft.turnStart(prompt) }), { context });
  } else if (context) {
    draft.takeContext(context);
  }
}

function readReply(draft: SessionDraft, message: Fields): void {
  const { text, toolUses } = extractTextFromContent(message.content);
  const toolCalls = Array.isArray(message.tool_calls) ? message.tool_calls.length : 0;
  draft.countTools(toolUses + toolCalls);
  if (text.trim()) draft.setReply(text.trim());
}
