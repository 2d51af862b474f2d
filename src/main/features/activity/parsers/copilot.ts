import type { SessionDetail } from '@shared/sessions';
import { type Fields, fieldsOf, recordsIn, textField } from '@shared/untyped-input';
import type { HookState, SessionParseInput } from './session-parse-input';
import {
  buildSessionStartInfo,
  hasQuorindaleContext,
  isSessionStartKxContext,
} from './shared/injected-context';
import { toIsoTimestamp } from './shared/log-times';
import { titleFrom, wrappingElementName } from './shared/prompt-text';
import { parseQuorindaleContextMemories } from './shared/recalled-memories';
import { SessionDraft } from './shared/session-draft';
import { logFileName, logFolderName } from './shared/session-file-ids';
import {
  applyHookStateToLatestTurn,
  createTurnWorkflow,
  isHeadlessRecallCompressorSession,
  mergeRecallIntoTurn,
} from './shared/session-turns';
import { typedOrProgram, type UserMessage } from './shared/user-message';

export function parseCopilotSessionJsonl(input: SessionParseInput): SessionDetail | null {
  const draft = new SessionDraft(input, logFolderName(input.filePath) || logFileName(input.filePath));
  let title = '';
  for (const event of draft.read(input.jsonlText)) {
    // Sub-agents log into the same file.
    if (event.agentId) continue;
    const data = fieldsOf(event.data);
    draft.trackTime(toIsoTimestamp(event.timestamp ?? data.timestamp, draft.updatedAt));
    if (draft.skipCopied(draft.startedAt)) continue;
    switch (event.type) {
      case 'session.start':
      case 'session.meta':
      case 'session.info':
      case 'session.context_changed':
        readSessionFacts(draft, data);
        title = titleFrom(data.title) || title;
        break;
      case 'user.message':
        readUserMessage(draft, data, input.hookState);
        break;
      case 'assistant.message':
        readReply(draft, data);
        break;
      case 'tool.execution_complete':
        if (draft.current) draft.current.completedAt = draft.updatedAt;
        break;
      default:
        if (textField(event, 'type')?.startsWith('hook.')) readHookContext(draft, data);
    }
  }
  if (draft.turns.length === 0 || isHeadlessRecallCompressorSession(draft.turns)) return null;
  applyHookStateToLatestTurn(draft.turns, input.hookState);
  return draft.finish({ agentId: 'copilot', agentName: 'GitHub Copilot', title, projectName: 'copilot' });
}

function readSessionFacts(draft: SessionDraft, data: Fields): void {
  const cwd = textField(data, 'cwd') ?? textField(fieldsOf(data.context), 'cwd');
  draft.id = textField(data, 'sessionId')?.trim() || draft.id;
  draft.cliVersion ||= textField(data, 'copilotVersion')?.trim() || undefined;
  draft.cwd ||= cwd?.trim() ?? '';
  const context = textField(data, 'additionalContext') ?? '';
  if (hasQuorindaleContext(context)) draft.sessionStart = buildSessionStartInfo(context, draft.updatedAt);
}

/** Instructions, reminders and the texts of skills have other sources than "user". */
function messageIn(data: Fields): UserMessage {
  const text = textField(data, 'content')?.trim() ?? '';
  const isOfProgram = (data.source || 'user') !== 'user' || wrappingElementName(text) === 'system_reminder';
  return typedOrProgram(isOfProgram ? '' : text);
}

function readUserMessage(draft: SessionDraft, data: Fields, hookState: HookState | null): void {
  draft.takeMessage(messageIn(data), (start) => createTurnWorkflow({ hookState, ...start }));
  // The message as it went to the model, with what the hooks added.
  const sent = textField(data, 'transformedContent') ?? '';
  if (!hasQuorindaleContext(sent)) return;
  const isStart = isSessionStartKxContext(sent);
  if (isStart) draft.sessionStart ??= buildSessionStartInfo(sent, draft.updatedAt);
  const items = parseQuorindaleContextMemories(sent);
  if (draft.current && (items.length > 0 || !isStart)) mergeRecallIntoTurn(draft.current, items, sent);
}

function readReply(draft: SessionDraft, data: Fields): void {
  const requests = recordsIn(data.toolRequests);
  draft.countTools(requests.filter(({ toolCallId }) => toolCallId).length);
  const text = textField(data, 'content')?.trim();
  if (text) draft.setReply(text);
}

function readHookContext(draft: SessionDraft, data: Fields): void {
  const context = textField(data, 'additionalContext') ?? '';
  if (!hasQuorindaleContext(context)) return;
  // A recall always follows its prompt here, so one without a prompt belongs to none.
  if (draft.current || isSessionStartKxContext(context)) draft.takeContext(context);
}
