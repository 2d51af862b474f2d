import type { SessionDetail, SessionTurn } from '@shared/sessions';
import { type Fields, fieldsOf, recordsIn, textField } from '@shared/untyped-input';
import type { HookState, SessionParseInput } from './session-parse-input';
import { buildSessionStartInfo, CONTEXT_TAG, hasSessionStartSource } from './shared/injected-context';
import { titleFrom } from './shared/prompt-text';
import {
  parseQuorindaleContextMemories,
  type RecallScores,
  recalledAddress,
} from './shared/recalled-memories';
import { SessionDraft } from './shared/session-draft';
import { logFileName } from './shared/session-file-ids';
import {
  captureByPolicy,
  createTurn,
  recallFromHookState,
  replaceRecallOfTurn,
  withHookState,
} from './shared/session-turns';

const PREVIEW_LINES = 30;

/** Openings of the messages that Codex itself logs as user messages. */
const BOILERPLATE_OPENINGS = [
  '# AGENTS.md instructions',
  '<environment_context>',
  '<INSTRUCTIONS>',
  '<permissions instructions>',
  '<system-reminder>',
  '<turn_aborted>',
  '<user_shell_command>',
];

/** Reads the rollout files of Codex, and those of Mosk CLI, which have the same form. */
export function parseCodexSessionJsonl(input: SessionParseInput): SessionDetail | null {
  const { hookState, recallScores = [] } = input;
  const scores: RecallScores = new Map(recallScores.map(({ uri, score }) => [uri, score]));
  const draft = new SessionDraft(input, logFileName(input.filePath), PREVIEW_LINES);
  let title = '';
  let ownId: unknown;
  for (const record of draft.read(input.jsonlText)) {
    draft.updatedAt = textField(record, 'timestamp') || draft.updatedAt;
    const payload = fieldsOf(record.payload);
    switch (record.type) {
      case 'session_meta':
        // A fork repeats its parent's record after its own.
        ownId ??= payload.id;
        if (payload.id && payload.id !== ownId) break;
        readSessionMeta(draft, payload, textField(record, 'timestamp'));
        title = titleFrom(payload.title, payload.thread_name) || title;
        break;
      case 'thread_name_updated':
      case 'session_title':
        title = titleFrom(payload.thread_name, payload.title, record.thread_name, record.title) || title;
        break;
      case 'response_item':
        if (payload.type === 'message') readMessage(draft, payload, hookState, scores);
        else if (payload.type === 'custom_tool_call' || payload.type === 'function_call') {
          countToolCall(draft, payload);
        }
    }
  }
  const latest = draft.turns.at(-1);
  if (!latest) return null;
  applyHookState(latest, hookState, scores);
  addUnnamedRecalls(draft.turns, scores);
  return draft.finish({
    agentId: 'codex',
    agentName: 'Codex',
    title,
    projectName: 'local',
  });
}

function readSessionMeta(draft: SessionDraft, meta: Fields, timestamp: string | undefined): void {
  draft.id = textField(meta, 'id') || draft.id;
  draft.cwd = textField(meta, 'cwd') ?? draft.cwd;
  draft.cliVersion = textField(meta, 'cli_version') ?? draft.cliVersion;
  draft.startedAt = timestamp || draft.startedAt;
  draft.addPreviewLine(`[session_meta] ${draft.updatedAt} cwd=${draft.cwd} cli=${draft.cliVersion ?? ''}`);
}

function readMessage(
  draft: SessionDraft,
  message: Fields,
  hookState: HookState | null,
  scores: RecallScores,
): void {
  const text = messageText(message.content);
  if (!text) return;
  if (text.includes(CONTEXT_TAG)) {
    readInjection(draft, text, scores);
  } else if (message.role === 'user' && !isBoilerplateUserMessage(text)) {
    draft.startTurn(createTurn(draft.turnStart(text), captureByPolicy(hookState)));
  } else if (message.role === 'assistant') {
    draft.setReply(text);
  }
}

function messageText(content: unknown): string {
  const blocks = recordsIn(content);
  return blocks
    .map((block) => textField(block, 'text'))
    .filter(Boolean)
    .join('\n')
    .trim();
}

function isBoilerplateUserMessage(text: string): boolean {
  const trimmed = text.trim();
  return BOILERPLATE_OPENINGS.some((opening) => trimmed.startsWith(opening));
}

function readInjection(draft: SessionDraft, text: string, scores: RecallScores): void {
  const time = draft.updatedAt;
  if (hasSessionStartSource(text)) {
    draft.sessionStart = buildSessionStartInfo(text, time);
    draft.addPreviewLine(`[session-start] ${time} injected ${text.length} chars`);
    return;
  }
  const items = parseQuorindaleContextMemories(text, scores);
  if (draft.current) replaceRecallOfTurn(draft.current, items, text);
  draft.addPreviewLine(`[quorindale-context] ${time} recalled=${items.length} chars=${text.length}`);
}

function countToolCall(draft: SessionDraft, call: Fields): void {
  const turn = draft.current;
  if (!turn) return;
  const name = textField(call, 'name') ?? '';
  if (name === 'spawn_agent') {
    const input = textField(call, 'arguments') ?? textField(call, 'input') ?? '';
    const task = /"task_name"\s*:\s*"([^"]+)"/.exec(input)?.[1];
    turn.subagentCount++;
    if (task && !turn.subagentNames.includes(task)) turn.subagentNames.push(task);
  } else {
    turn.execCommandCount++;
  }
  draft.addPreviewLine(`[tool:${name}] ${draft.updatedAt}`);
}

/** For Codex the plug-in's count decides, and its `committed` flag is ignored. */
function applyHookState(turn: SessionTurn, hookState: HookState | null, scores: RecallScores): void {
  turn.commit = {
    ...withHookState(turn.commit, hookState),
    committed: hookState?.capturedSinceCommit === 0,
    captureRecorded: hookState?.capturedSinceCommit !== undefined,
  };
  recallFromHookState(turn, hookState, scores);
}

/**
 * The plug-in's scores cover all turns together. A scored memory that no turn mentions is attached to the
 * latest recall.
 */
function addUnnamedRecalls(turns: readonly SessionTurn[], scores: RecallScores): void {
  const turn = turns.findLast(({ injectedChars }) => injectedChars > 0);
  if (!turn) return;
  const named = new Set(turns.flatMap(({ recalledItems }) => recalledItems.map(({ uri }) => uri)));
  for (const [uri, score] of scores) {
    if (uri && !named.has(uri)) turn.recalledItems.push(recalledAddress(uri, score));
  }
}
