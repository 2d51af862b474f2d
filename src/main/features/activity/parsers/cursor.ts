import type { SessionDetail } from '@shared/sessions';
import { type Fields, isRecord, textField } from '@shared/untyped-input';
import type { SessionParseInput } from './session-parse-input';
import { readHostWrappedMessage } from './shared/host-wrapped-message';
import { toIsoTimestamp } from './shared/log-times';
import { stripHostWrappedUserText } from './shared/prompt-text';
import { SessionDraft } from './shared/session-draft';
import { logFileName } from './shared/session-file-ids';
import { applyHookStateToLatestTurn, isHeadlessRecallCompressorSession } from './shared/session-turns';

export function parseCursorSessionJsonl(input: SessionParseInput): SessionDetail | null {
  const draft = new SessionDraft(input, logFileName(input.filePath));
  for (const record of draft.read(input.jsonlText)) {
    draft.id = textField(record, 'sessionId')?.trim() || draft.id;
    draft.cwd ||= textField(record, 'cwd')?.trim() ?? '';
    draft.trackTime(toIsoTimestamp(record.timestamp ?? record.createdAt, draft.updatedAt));
    if (record.role !== 'user' && record.role !== 'assistant') continue;
    const text = extractCursorContentText(record);
    if (!text) continue;
    if (record.role === 'assistant') {
      draft.appendReply(text, '\n\n');
    } else {
      const prompt = stripHostWrappedUserText(text, { stripTimestamp: true });
      readHostWrappedMessage(draft, text, prompt, input.hookState);
    }
  }
  if (draft.turns.length === 0 || isHeadlessRecallCompressorSession(draft.turns)) return null;
  applyHookStateToLatestTurn(draft.turns, input.hookState);
  return draft.finish({ agentId: 'cursor', agentName: 'Cursor', title: '', projectName: 'cursor' });
}

function extractCursorContentText(record: Fields): string {
  const message = isRecord(record.message) ? record.message : {};
  const content = message.content ?? record.content;
  const parts = Array.isArray(content) ? content.filter(isRecord) : [{ type: 'text', text: content }];
  return parts
    .map((part) => (part.type === 'text' && typeof part.text === 'string' ? part.text : ''))
    .filter((text) => text.trim())
    .join('\n')
    .replaceAll('[REDACTED]', '')
    .trim();
}
