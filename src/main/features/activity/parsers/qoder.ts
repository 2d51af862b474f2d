import type { SessionDetail } from '@shared/sessions';
import { type Fields, fieldsOf, recordsIn, textField } from '@shared/untyped-input';
import type { HookState, SessionParseInput } from './session-parse-input';
import { hasQuorindaleContext } from './shared/injected-context';
import { toIsoTimestamp } from './shared/log-times';
import { extractAttachmentText, isSubagentTool, subagentLabel } from './shared/message-content';
import { isHostCommandText, stripInlineSystemTags, titleFrom } from './shared/prompt-text';
import { SessionDraft } from './shared/session-draft';
import { logFileName } from './shared/session-file-ids';
import {
  applyHookStateToLatestTurn,
  createTurnWorkflow,
  isHeadlessRecallCompressorSession,
} from './shared/session-turns';

interface QoderContent {
  text: string;
  hasToolResult: boolean;
  toolUses: number;
  subagentNames: string[];
}

export function parseQoderSessionJsonl(input: SessionParseInput): SessionDetail | null {
  const draft = new SessionDraft(input, logFileName(input.filePath));
  const titles = { custom: '', generated: '' };
  let replyGroup: string | undefined;
  for (const record of draft.read(input.jsonlText)) {
    if (record.isSidechain === true) continue;
    if (record.type === 'custom-title') {
      titles.custom = titleFrom(record.customTitle, record.title) || titles.custom;
      continue;
    }
    if (record.type === 'ai-title' || record.type === 'summary') {
      titles.generated = titleFrom(record.aiTitle, record.title, record.summary) || titles.generated;
      continue;
    }
    readSessionFacts(draft, record);
    if (record.type === 'attachment') {
      readAttachment(draft, record);
    } else if (record.type === 'user') {
      readUserMessage(draft, record, input.hookState);
    } else if (record.type === 'assistant') {
      replyGroup = readReply(draft, record, replyGroup);
    }
  }
  if (draft.turns.length === 0 || isHeadlessRecallCompressorSession(draft.turns)) return null;
  applyHookStateToLatestTurn(draft.turns, input.hookState);
  const title = titles.custom || titles.generated;
  return draft.finish({ agentId: 'qoder', agentName: 'Qoder CLI', title, projectName: 'qoder' });
}

function readSessionFacts(draft: SessionDraft, record: Fields): void {
  draft.id = textField(record, 'sessionId') || draft.id;
  draft.cwd ||= textField(record, 'cwd')?.trim() ?? '';
  draft.cliVersion ||= textField(record, 'version')?.trim() || undefined;
  draft.trackTime(toIsoTimestamp(record.timestamp, draft.updatedAt));
}

function readAttachment(draft: SessionDraft, record: Fields): void {
  const { hookEvent, text } = extractAttachmentText(record);
  if (!hasQuorindaleContext(text)) return;
  const forCurrent = !draft.current?.completedAt || draft.current.injectedChars === 0;
  draft.takeContext(text, { hookEvent, forCurrent });
}

function readUserMessage(draft: SessionDraft, record: Fields, hookState: HookState | null): void {
  const { text, hasToolResult } = extractQoderContent(fieldsOf(record.message).content);
  if (hasToolResult || isHostAuthoredQoderUser(record)) return;
  const prompt = stripInlineSystemTags(text);
  const context = hasQuorindaleContext(text) ? text : '';
  if (!prompt && context) {
    draft.takeContext(context);
  } else if (prompt && !isHostCommandText(prompt)) {
    draft.startTurn(createTurnWorkflow({ hookState, ...draft.turnStart(prompt) }), { context });
  }
}

function isHostAuthoredQoderUser({ isMeta, isCompactSummary, origin }: Fields): boolean {
  const kind = fieldsOf(origin).kind ?? 'human';
  return isMeta === true || isCompactSummary === true || kind !== 'human';
}

/** The records of one response group make one reply. Returns the current reply's group. */
function readReply(draft: SessionDraft, record: Fields, replyGroup: string | undefined): string | undefined {
  const { text, toolUses, subagentNames } = extractQoderContent(fieldsOf(record.message).content);
  draft.countTools(toolUses, subagentNames);
  const reply = text.trim();
  if (!reply) return replyGroup;
  const group = textField(record, 'responseGroupId');
  if (group !== undefined && group === replyGroup) draft.appendReply(reply, '\n');
  else draft.setReply(reply);
  return group;
}

function extractQoderContent(content: unknown): QoderContent {
  const texts = typeof content === 'string' ? [content] : [];
  const subagentNames = new Set<string>();
  let toolUses = 0;
  let hasToolResult = false;
  for (const block of recordsIn(content)) {
    if (block.type === 'tool_result') hasToolResult = true;
    if (block.type === 'text' && typeof block.text === 'string' && block.text.trim()) texts.push(block.text);
    if (block.type !== 'tool_use') continue;
    toolUses++;
    const input = fieldsOf(block.input);
    // Tools of other servers are called through one of Qoder's own.
    const name = block.name === 'mcp_call' ? (textField(input, 'toolName') ?? block.name) : block.name;
    if (isSubagentTool(name)) subagentNames.add(subagentLabel(name, input));
  }
  return { text: texts.join('\n'), hasToolResult, toolUses, subagentNames: [...subagentNames] };
}
