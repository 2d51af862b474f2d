import type { SessionDetail } from '@shared/sessions';
import { type Fields, isRecord, textField } from '@shared/untyped-input';
import type { HookState, SessionParseInput } from './session-parse-input';
import { hasQuorindaleContext } from './shared/injected-context';
import { extractAttachmentText, extractTextFromContent } from './shared/message-content';
import { isHostCommandText, stripInlineSystemTags, titleFrom } from './shared/prompt-text';
import { SessionDraft } from './shared/session-draft';
import { logFileName } from './shared/session-file-ids';
import { createTurn, isHeadlessRecallCompressorSession, withHookState } from './shared/session-turns';

export function parseClaudeSessionJsonl(input: SessionParseInput): SessionDetail | null {
  const draft = new SessionDraft(input, logFileName(input.filePath));
  const titles = { custom: '', generated: '', summary: '' };
  for (const record of draft.read(input.jsonlText)) {
    if (record.isSidechain === true) continue;
    switch (record.type) {
      case 'custom-title':
        titles.custom = titleFrom(record.customTitle, record.title) || titles.custom;
        break;
      case 'ai-title':
        titles.generated = titleFrom(record.aiTitle, record.title) || titles.generated;
        break;
      case 'summary':
        titles.summary = titleFrom(record.summary) || titles.summary;
        break;
      default:
        readSessionFacts(draft, record);
        if (record.type === 'attachment') readAttachment(draft, record);
        else if (record.type === 'user') readUserMessage(draft, record, input.hookState);
        else if (record.type === 'assistant') readAssistantMessage(draft, record);
    }
  }
  const latest = draft.turns.at(-1);
  if (!latest || isHeadlessRecallCompressorSession(draft.turns)) return null;
  latest.commit = {
    ...withHookState(latest.commit, input.hookState),
    pendingTokenThreshold: input.hookState?.pendingTokenThreshold,
  };
  return draft.finish({
    agentId: 'claude-code',
    agentName: 'Claude Code',
    title: titles.custom || titles.generated || titles.summary,
    projectName: 'claude-project',
  });
}

function readSessionFacts(draft: SessionDraft, record: Fields): void {
  draft.id = textField(record, 'sessionId') || draft.id;
  draft.cwd ||= textField(record, 'cwd') ?? '';
  draft.cliVersion ??= textField(record, 'version');
  draft.trackTime(textField(record, 'timestamp'));
}

function readAttachment(draft: SessionDraft, record: Fields): void {
  const { hookEvent, text } = extractAttachmentText(record);
  if (!hasQuorindaleContext(text)) return;
  draft.takeContext(text, { hookEvent, forCurrent: draft.currentAwaitsRecall, mark: draft.updatedAt });
}

function readUserMessage(draft: SessionDraft, record: Fields, hookState: HookState | null): void {
  if (!isRecord(record.message) || isWrittenByHost(record)) return;
  const { text } = extractTextFromContent(record.message.content);
  const prompt = stripInlineSystemTags(text);
  const hasContext = hasQuorindaleContext(text);
  if (!prompt && hasContext) {
    draft.takeContext(text);
  } else if (prompt && !isHostCommandText(prompt)) {
    const turn = createTurn(draft.turnStart(prompt), {
      capturedSinceCommit: hookState?.capturedSinceCommit,
      pendingTokenThreshold: hookState?.pendingTokenThreshold,
    });
    draft.startTurn(turn, { context: hasContext ? text : '' });
  }
}

function isWrittenByHost(record: Fields): boolean {
  const marked = [record.isMeta, record.turnCompanion, record.isCompactSummary].includes(true);
  return marked || Boolean(record.sourceToolUseID) || Boolean(record.toolUseResult);
}

function readAssistantMessage(draft: SessionDraft, record: Fields): void {
  if (!isRecord(record.message) || !draft.current) return;
  const { text, toolUses, subagentNames } = extractTextFromContent(record.message.content);
  draft.countTools(toolUses, subagentNames);
  if (text.trim()) draft.setReply(text.trim());
}
