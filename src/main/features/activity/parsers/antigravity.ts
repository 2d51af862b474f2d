import type { SessionDetail } from '@shared/sessions';
import { type Fields, fieldsOf, recordsIn, textField } from '@shared/untyped-input';
import type { HookState, SessionParseInput } from './session-parse-input';
import { hasQuorindaleContext } from './shared/injected-context';
import { LOG_CUT, logRecords } from './shared/log-records';
import { isoFromMs, toIsoTimestamp } from './shared/log-times';
import { stripInlineSystemTags } from './shared/prompt-text';
import { SessionDraft } from './shared/session-draft';
import { extractAntigravitySessionId } from './shared/session-file-ids';
import {
  applyHookStateToLatestTurn,
  createTurnWorkflow,
  isHeadlessRecallCompressorSession,
} from './shared/session-turns';
import { isHollowmereManagedAntigravityTranscript } from './shared/spawned-runs';

interface Step {
  index: number;
  /** The number of log cuts before this step. */
  part: number;
  fields: Fields;
  content: string;
}

const USER_REQUEST_ENVELOPE_RE = /^<USER_REQUEST>([\s\S]*?)<\/USER_REQUEST>/;
const CREATED_AT_LINE_RE = /Created At:\s*([^\r\n]+)/;
const WORKSPACE_PATH_RE = /(?:Command Working Directory:|Active Workspaces:)\s*(?:-\s+)?([^\r\n<]+)/;
const ABSOLUTE_PATH = /^(?:\/|[A-Za-z]:[\\/])/;

export function parseAntigravitySessionJsonl(input: SessionParseInput): SessionDetail | null {
  const draft = new SessionDraft(input, extractAntigravitySessionId(input.filePath));
  const { steps, partCount } = stepsInOrder(input.jsonlText);
  let part = 0;
  for (const step of steps) {
    if (step.part > part) draft.cut();
    part = step.part;
    readStep(draft, step, input.hookState);
  }
  if (part < partCount - 1) draft.cut();
  const first = draft.turns[0];
  if (!first || isHeadlessRecallCompressorSession(draft.turns)) return null;
  if (isHollowmereManagedAntigravityTranscript(input.jsonlText, first.userPrompt)) return null;
  applyHookStateToLatestTurn(draft.turns, input.hookState);
  return draft.finish({
    agentId: 'antigravity',
    agentName: 'Antigravity',
    title: '',
    projectName: 'antigravity',
  });
}

/** A step is logged again whenever it changes; the last line wins. */
function stepsInOrder(jsonlText: string): { steps: Step[]; partCount: number } {
  const steps = new Map<number, Step>();
  let part = 0;
  for (const fields of logRecords(jsonlText)) {
    if (fields === LOG_CUT) {
      part++;
      continue;
    }
    const index = stepIndexOf(fields.step_index);
    if (index === null) continue;
    const content = textField(fields, 'content') ?? '';
    steps.set(index, { index, part: steps.get(index)?.part ?? part, fields, content });
  }
  const inOrder = [...steps.values()].sort((a, b) => a.part - b.part || a.index - b.index);
  return { steps: inOrder, partCount: part + 1 };
}

function stepIndexOf(raw: unknown): number | null {
  const index = typeof raw === 'string' && raw.trim() ? Number(raw) : raw;
  return Number.isInteger(index) ? (index as number) : null;
}

function readStep(draft: SessionDraft, step: Step, hookState: HookState | null): void {
  const { fields, content } = step;
  const mark = `step=${step.index}`;
  draft.trackTime(timeOf(step, draft.updatedAt));
  draft.cwd ||= workingDirectoryOf(step);
  const isSystem = fields.source === 'SYSTEM' || fields.source === 'SYSTEM_SDK';
  if (fields.type === 'CHECKPOINT' && fields.source === 'SYSTEM') {
    draft.addPreviewLine(`[checkpoint] ${mark}`);
  } else if ((isSystem || fields.type === 'SYSTEM_MESSAGE') && hasQuorindaleContext(content)) {
    draft.takeContext(content, { forCurrent: draft.currentAwaitsRecall, mark });
  } else if (fields.status && fields.status !== 'DONE') {
    return;
  } else if (fields.type === 'USER_INPUT' && fields.source === 'USER_EXPLICIT') {
    const prompt = unwrapAntigravityUserText(content);
    if (!prompt) return;
    const turn = createTurnWorkflow({ hookState, ...draft.turnStart(prompt) });
    draft.startTurn(turn, { mark });
  } else if (fields.type === 'PLANNER_RESPONSE') {
    countToolCalls(draft, fields.tool_calls);
    if (content.trim()) draft.setReply(content.trim(), { mark });
  }
}

function timeOf({ fields, content }: Step, previous: string): string {
  const time = fields.timestamp ?? fields.completed_at ?? fields.created_at;
  if (time !== undefined && time !== null) return toIsoTimestamp(time, previous);
  const createdAt = CREATED_AT_LINE_RE.exec(content)?.[1];
  return (createdAt && isoFromMs(Date.parse(createdAt))) || previous;
}

function workingDirectoryOf({ fields, content }: Step): string {
  const cwd = textField(fields, 'cwd')?.trim();
  if (cwd) return cwd;
  const named = WORKSPACE_PATH_RE.exec(content)?.[1]?.trim() ?? '';
  return ABSOLUTE_PATH.test(named) ? named : '';
}

function unwrapAntigravityUserText(rawContent: string): string {
  return stripInlineSystemTags(USER_REQUEST_ENVELOPE_RE.exec(rawContent)?.[1] ?? rawContent);
}

function countToolCalls(draft: SessionDraft, toolCalls: unknown): void {
  const calls = recordsIn(toolCalls);
  for (const call of calls) {
    const args = fieldsOf(call.args);
    if (call.name !== 'invoke_subagent') draft.countTools(1);
    else draft.countTools(0, [textField(args, 'Role') || textField(args, 'TypeName') || 'subagent']);
  }
}
