import type { SessionDetail } from '@shared/sessions';
import { type Fields, fieldsOf, isRecord, textField } from '@shared/untyped-input';
import type { HookState, SessionParseInput } from './session-parse-input';
import { hasQuorindaleContext } from './shared/injected-context';
import { LOG_CUT, logRecords } from './shared/log-records';
import { extractAttachmentText, extractTextFromContent } from './shared/message-content';
import { isHostCommandText, stripInlineSystemTags, titleFrom } from './shared/prompt-text';
import { SessionDraft } from './shared/session-draft';
import { logFileName } from './shared/session-file-ids';
import {
  createTurn,
  isHeadlessRecallCompressorSession,
  type TurnStart,
  withHookState,
} from './shared/session-turns';
import { taggedElements } from './shared/tagged-elements';

/** Matches the text that the host logs as a user message for an interruption or a shell command. */
const NO_PROMPT = /^(\[Request interrupted by user( for tool use)?\]$|<bash-(input|stdout|stderr)>)/;
/** Matches messages between the members of an agent team, and build events, whose rows name the user. */
const TEAM_NOTE = /^<(teammate-message|ci-monitor-event)\b/;
const TASK_NOTE = /^<task-notification\b/;
/** Marks the assistant rows that the host wrote itself. */
const SYNTHETIC_MODEL = '<synthetic>';
const COMMAND_NAME = /<(command-name)>/gi;
const COMMAND_ARGUMENTS = /<(command-args)>/gi;

/** A slash command that becomes a turn only if the model replies. It doesn't for /clear or /model. */
interface WaitingCommand {
  prompt: string;
  startedAt: string;
}

export function parseClaudeSessionJsonl(input: SessionParseInput): SessionDetail | null {
  const draft = new SessionDraft(input, logFileName(input.filePath));
  const titles = { custom: '', generated: '' };
  const summaries: Fields[] = [];
  const rowIds = new Set<unknown>();
  let command: WaitingCommand | undefined;

  for (const record of logRecords(input.jsonlText)) {
    if (record === LOG_CUT) {
      draft.cut();
      command = undefined;
      continue;
    }
    rowIds.add(record.uuid);
    if (record.isSidechain === true) continue;
    switch (record.type) {
      case 'custom-title':
        titles.custom = titleFrom(record.customTitle, record.title) || titles.custom;
        break;
      case 'ai-title':
        titles.generated = titleFrom(record.aiTitle, record.title) || titles.generated;
        break;
      case 'summary':
        summaries.push(record);
        break;
      default:
        readSessionFacts(draft, record);
        if (record.type === 'attachment') command = readAttachment(draft, record, input.hookState, command);
        else if (record.type === 'user') command = readUserMessage(draft, record, input.hookState, command);
        else if (record.type === 'assistant' && !isEmptyAcknowledgement(record)) {
          if (command && fieldsOf(record.message).model !== SYNTHETIC_MODEL) {
            startTurn(
              draft,
              { ...draft.turnStart(command.prompt), startedAt: command.startedAt },
              input.hookState,
            );
            command = undefined;
          }
          if (!command) readAssistantMessage(draft, record);
        }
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
    title: titles.custom || titles.generated || ownSummary(summaries, rowIds),
    projectName: 'claude-project',
  });
}

function readSessionFacts(draft: SessionDraft, record: Fields): void {
  draft.id = textField(record, 'sessionId') || draft.id;
  draft.cwd ||= textField(record, 'cwd') ?? '';
  draft.cliVersion ??= textField(record, 'version');
  draft.trackTime(textField(record, 'timestamp'));
}

/** Returns what the user typed while the agent was working, or an empty string for any other attachment. */
function queuedPromptIn({ type, commandMode, origin, prompt }: Fields): string {
  if (type !== 'queued_command' || commandMode !== 'prompt' || speakerOf(origin) !== 'human') return '';
  const text = stripInlineSystemTags(extractTextFromContent(prompt).text);
  return NO_PROMPT.test(text) || TEAM_NOTE.test(text) || isHostCommandText(text) ? '' : text;
}

/** Rows of older versions have no origin. */
function speakerOf(origin: unknown): string {
  return textField(fieldsOf(origin), 'kind') || 'human';
}

/** Returns the slash command that still awaits a reply after this row. */
function readAttachment(
  draft: SessionDraft,
  record: Fields,
  hookState: HookState | null,
  waiting: WaitingCommand | undefined,
): WaitingCommand | undefined {
  const prompt = queuedPromptIn(fieldsOf(record.attachment));
  if (prompt) {
    startTurn(draft, draft.turnStart(prompt), hookState);
    return undefined;
  }
  const { hookEvent, text } = extractAttachmentText(record);
  if (hasQuorindaleContext(text)) {
    draft.takeContext(text, { hookEvent, forCurrent: draft.currentAwaitsRecall, mark: draft.updatedAt });
  }
  return waiting;
}

/** A log also holds the summaries of other sessions, whose `leafUuid` names a row of those. */
function ownSummary(summaries: readonly Fields[], rowIds: ReadonlySet<unknown>): string {
  const own = summaries.filter(({ leafUuid }) => !leafUuid || rowIds.has(leafUuid));
  return own.map(({ summary }) => titleFrom(summary)).findLast(Boolean) ?? '';
}

/** Returns the slash command that still awaits a reply after this row. */
function readUserMessage(
  draft: SessionDraft,
  record: Fields,
  hookState: HookState | null,
  waiting: WaitingCommand | undefined,
): WaitingCommand | undefined {
  if (!isRecord(record.message) || isWrittenByHost(record)) return waiting;
  const { text } = extractTextFromContent(record.message.content);
  const prompt = stripInlineSystemTags(text);
  const context = hasQuorindaleContext(text) ? text : '';
  if (!prompt && context) draft.takeContext(context);
  if (!prompt || NO_PROMPT.test(prompt)) return waiting;
  const speaker = speakerOf(record.origin);
  if (speaker === 'task-notification' || TASK_NOTE.test(prompt)) {
    // The response usually completes the answer to the last prompt, which /clear has dismissed.
    if (waiting?.prompt === '/clear') draft.endTurn();
  } else if (isHostCommandText(prompt)) {
    return slashCommandIn(prompt, draft.updatedAt) ?? waiting;
  } else if (TEAM_NOTE.test(prompt)) {
    draft.keepReply();
  } else if (speaker !== 'human') {
    draft.endTurn();
  } else {
    startTurn(draft, draft.turnStart(prompt), hookState, context);
  }
  return undefined;
}

function slashCommandIn(text: string, startedAt: string): WaitingCommand | undefined {
  const [name, args] = [COMMAND_NAME, COMMAND_ARGUMENTS].map((tag) =>
    [...taggedElements(text, tag)][0]?.content.trim(),
  );
  return name ? { prompt: `${name.replace(/^\/?/, '/')} ${args ?? ''}`.trim(), startedAt } : undefined;
}

function startTurn(draft: SessionDraft, start: TurnStart, hookState: HookState | null, context = ''): void {
  const { capturedSinceCommit, pendingTokenThreshold } = hookState ?? {};
  draft.startTurn(createTurn(start, { capturedSinceCommit, pendingTokenThreshold }), { context });
}

function isEmptyAcknowledgement(record: Fields): boolean {
  const { model, content } = fieldsOf(record.message);
  return (
    model === SYNTHETIC_MODEL && extractTextFromContent(content).text.trim() === 'No response requested.'
  );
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
