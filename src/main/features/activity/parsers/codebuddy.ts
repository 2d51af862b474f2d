import { agentDisplayName } from '@shared/agent-names';
import type { SessionDetail } from '@shared/sessions';
import { type Fields, fieldsOf, recordsIn, textField } from '@shared/untyped-input';
import type { SessionParseInput } from './session-parse-input';
import { readHostWrappedMessage } from './shared/host-wrapped-message';
import { hasQuorindaleContext } from './shared/injected-context';
import { parseDetailInput } from './shared/json-text';
import { toIsoTimestamp } from './shared/log-times';
import { isSubagentTool } from './shared/message-content';
import { stripHostWrappedUserText, titleFrom } from './shared/prompt-text';
import { SessionDraft } from './shared/session-draft';
import { logFileName } from './shared/session-file-ids';
import { applyHookStateToLatestTurn, isHeadlessRecallCompressorSession } from './shared/session-turns';

const TEXT_BLOCK_TYPES: ReadonlySet<string> = new Set(['text', 'input_text', 'output_text']);

/** Reads the logs of CodeBuddy and of WorkBuddy. */
export function parseCodebuddySessionJsonl(input: SessionParseInput): SessionDetail | null {
  const { agentId = 'codebuddy', hookState } = input;
  const draft = new SessionDraft(input, logFileName(input.filePath));
  const titles = { custom: '', summary: '', generated: '' };
  for (const record of draft.read(input.jsonlText)) {
    draft.id = textField(record, 'sessionId')?.trim() || draft.id;
    draft.cwd ||= textField(record, 'cwd')?.trim() ?? '';
    draft.trackTime(toIsoTimestamp(record.timestamp ?? record.createdAt, draft.updatedAt));
    switch (record.type) {
      case 'ai-title':
        titles.generated = titleFrom(record.aiTitle, record.title) || titles.generated;
        break;
      case 'custom-title':
        titles.custom = titleFrom(record.customTitle, record.title) || titles.custom;
        break;
      case 'summary':
        titles.summary = titleFrom(record.title, record.summary) || titles.summary;
        break;
      case 'function_call':
        countToolCall(draft, record);
        break;
      case 'function_call_result':
        if (draft.current && record.status !== 'in_progress') draft.current.completedAt = draft.updatedAt;
        break;
      case 'message':
        readMessage(draft, record, input);
    }
  }
  if (draft.turns.length === 0 || isHeadlessRecallCompressorSession(draft.turns)) return null;
  applyHookStateToLatestTurn(draft.turns, hookState);
  return draft.finish({
    agentId,
    agentName: agentDisplayName(agentId),
    title: titles.custom || titles.summary || titles.generated,
    projectName: agentId,
  });
}

function countToolCall(draft: SessionDraft, call: Fields): void {
  if (!draft.current) return;
  const name = unwrapDeferredToolName(call);
  if (isSubagentTool(name)) draft.countTools(0, [name]);
  else draft.countTools(1);
  if (name) draft.addPreviewLine(`[tool:${name}] ${draft.updatedAt}`);
}

/** Some tools are only called through another one, which names them in its arguments. */
function unwrapDeferredToolName(call: Fields): string {
  const name = textField(call, 'name') ?? '';
  if (name !== 'DeferExecuteTool') return name;
  return textField(parseDetailInput(call.arguments), 'toolName')?.trim() || name;
}

function readMessage(draft: SessionDraft, message: Fields, { hookState }: SessionParseInput): void {
  const text = extractMessageTexts(message.content);
  if (!text) return;
  const role = textField(message, 'role')?.toLowerCase();
  if (role === 'assistant') {
    draft.setReply(text);
  } else if (role === 'user' && isHostAuthoredMessage(message)) {
    if (hasQuorindaleContext(text)) draft.takeContext(text, { forCurrent: !draft.current?.completedAt });
  } else if (role === 'user') {
    readHostWrappedMessage(draft, text, stripHostWrappedUserText(text), hookState);
  }
}

function extractMessageTexts(content: unknown): string {
  if (typeof content === 'string') return content.trim();
  const blocks = recordsIn(content);
  return blocks
    .filter((block) => TEXT_BLOCK_TYPES.has(textField(block, 'type')?.toLowerCase() ?? ''))
    .map((block) => textField(block, 'text') ?? '')
    .filter((text) => text.trim())
    .join('\n')
    .trim();
}

function isHostAuthoredMessage(record: Fields): boolean {
  const { isMeta, skipRun } = fieldsOf(record.providerData);
  return isMeta === true || skipRun === true;
}
