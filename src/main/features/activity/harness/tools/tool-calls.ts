/*
 * Joins the logged tool calls of one message with their completions and sorts out what they did to
 * memory. Completions are indexed by tool id first, and then each call is unwrapped, given its
 * result and status, and recorded. Searches also yield recalled items, and successful writes yield
 * memory changes. Recalled items are freed of repeats only at the end, after each call has counted
 * its own hits.
 */
import type { McpCallRecord } from '@shared/hollowmere';
import type { MemoryChangeItem, RecalledMemoryItem } from '@shared/memories';
import { type Fields, numberField, textField } from '@shared/untyped-input';
import { safeParseJsonObject } from '../../parsers/shared/json-text';
import { withoutRepeatedUris } from '../../parsers/shared/memory-uris';
import type { HarnessActivityRow } from '../bundle';
import {
  buildMcpCallSummary,
  contentArgument,
  cutWithMark,
  formatArgsJson,
  targetArgument,
  topicArgument,
} from './call-summary';
import { KX_MCP_TOOL_NAMES, KX_MCP_WRITE_TOOLS } from './mcp-tools';
import { type McpInvocation, resolveMcpInvocation } from './tool-invocation';
import { extractMcpTextOutput, parseFoundItemsFromMcpText, uriTitleAndDir } from './tool-output';

/**
 * Calls and changes follow the order of the activities. A memory found by several calls is listed
 * once.
 */
export interface McpActivity {
  mcpCalls: McpCallRecord[];
  mcpRecalledItems: RecalledMemoryItem[];
  mcpWriteChanges: MemoryChangeItem[];
}

/**
 * Output and error are empty texts when absent, which lets the joining code fall back with `||`.
 */
interface CallResult {
  output: string;
  error: string;
  durationMs?: number;
}

const MAX_OUTPUT_TEXT_CHARS = 6000;
const MAX_ERROR_TEXT_CHARS = 4000;
const PREVIEW_CHARS = 400;
const SUMMARY_CHARS = 140;
const CHANGE_SUMMARY_CHARS = 180;
const PREFERENCES_DIR = 'halvet://~/memories/preferences';
const SEARCH_TOOLS: ReadonlySet<string> = new Set(['quorindale_find', 'quorindale_search']);

/** Parses the tool calls that the agent made while handling one message. */
export function parseKxMcpCallsForInbound(
  activities: readonly HarnessActivityRow[],
  toIso: (rawTime: number) => string,
  completionRows: readonly HarnessActivityRow[],
): McpActivity {
  // Built before the loop because a completion is logged apart from its call and may come later.
  // The message's own activities are added last, so they win over `completionRows` for the same
  // tool id.
  const completions = completionsById([...completionRows, ...activities]);
  const result: McpActivity = { mcpCalls: [], mcpRecalledItems: [], mcpWriteChanges: [] };

  for (const activity of activities) {
    // `agent.tool` is one row for a call that has already ended, whereas `agent.tool_called` marks
    // a start that a separate completion may follow.
    if (activity.kind !== 'agent.tool_called' && activity.kind !== 'agent.tool') continue;
    const detail = safeParseJsonObject(activity.detail_json);
    const call = resolveMcpInvocation(activity, detail);
    if (!call) continue;
    const toolId = textField(detail, 'toolId');
    // Without a tool id a call can't be matched, so only its own row can tell how it ended.
    const completion = toolId ? completions.get(toolId) : undefined;
    const own = callResult(detail);
    // An empty output in the completion doesn't hide one that the call's own row holds. The same
    // goes for the error.
    const output = completion?.output || own.output;
    const error = completion?.error || own.error;
    // Any one of these signs shows that the call has ended. An error isn't among them because the
    // status below tests it first.
    const isDone = completion || activity.kind === 'agent.tool' || output || activity.status === 'OK';

    // Other tools may mention memory URIs in their output too, but only a search counts as recall.
    const found = SEARCH_TOOLS.has(call.toolName) ? parseFoundItemsFromMcpText(output) : [];
    for (const item of found) result.mcpRecalledItems.push(item);
    const mode = modeOf(call.toolName);
    const status = error ? 'error' : isDone ? 'ok' : 'running';
    // Failed and running writes are left out. If the tool id is missing, the row's id takes its
    // place, so that a write without a target still gets a URI of its own.
    if (mode === 'write' && status === 'ok')
      result.mcpWriteChanges.push(memoryChange(call, output, toolId ?? String(activity.id)));
    // Empty texts and a hit count of 0 become undefined, so those fields read as absent. A
    // duration of 0 is kept, because `??` passes over missing values only.
    result.mcpCalls.push({
      toolId,
      toolName: call.toolName,
      serverName: call.serverName,
      scope: KX_MCP_TOOL_NAMES.has(call.toolName) ? 'quorindale' : 'agent',
      mode,
      status,
      summary: buildMcpCallSummary(call.toolName, call.toolArgs).slice(0, SUMMARY_CHARS),
      targetUri: targetArgument(call.toolArgs) || undefined,
      inputArgs: formatArgsJson(call.toolArgs, call.rawInputString),
      inputPreview: inputPreview(call),
      outputText: cutWithMark(output, MAX_OUTPUT_TEXT_CHARS) || undefined,
      outputPreview: output.slice(0, PREVIEW_CHARS) || undefined,
      errorText: cutWithMark(error, MAX_ERROR_TEXT_CHARS) || undefined,
      durationMs: completion?.durationMs ?? own.durationMs,
      hitsCount: found.length || undefined,
      occurredAt: toIso(activity.occurred_at_ms),
    });
  }
  return { ...result, mcpRecalledItems: withoutRepeatedUris(result.mcpRecalledItems) };
}

/**
 * If a tool id was completed more than once, the last row replaces the earlier result as a whole.
 * Completions without an id are skipped, as no call could find them.
 */
function completionsById(activities: readonly HarnessActivityRow[]): Map<string, CallResult> {
  const completions = new Map<string, CallResult>();
  for (const { kind, detail_json } of activities) {
    if (kind !== 'agent.tool_completed') continue;
    const detail = safeParseJsonObject(detail_json);
    const toolId = textField(detail, 'toolId');
    if (toolId) completions.set(toolId, callResult(detail));
  }
  return completions;
}

/**
 * Used for call rows and completion rows alike, since either may hold the result.
 */
function callResult(detail: Fields): CallResult {
  return {
    output: extractMcpTextOutput(detail.output),
    error: extractMcpTextOutput(detail.error),
    durationMs: numberField(detail, 'durationMs'),
  };
}

/**
 * The write tools must be tested first: they are also in the set of all memory tools and would
 * otherwise count as reads. A tool in neither set is an action.
 */
function modeOf(toolName: string): McpCallRecord['mode'] {
  if (KX_MCP_WRITE_TOOLS.has(toolName)) return 'write';
  return KX_MCP_TOOL_NAMES.has(toolName) ? 'read' : 'action';
}

/**
 * Prefers the text as it was logged, while `inputArgs` prefers the parsed and indented form.
 */
function inputPreview({ toolArgs, rawInputString }: McpInvocation): string | undefined {
  const text = rawInputString || (Object.keys(toolArgs).length > 0 ? JSON.stringify(toolArgs) : '');
  return text.slice(0, PREVIEW_CHARS) || undefined;
}

/** The harness logs that memory was written, but not the outcome. */
function memoryChange(
  { toolName, toolArgs }: McpInvocation,
  output: string,
  callId: string,
): MemoryChangeItem {
  const topic = topicArgument(toolArgs);
  const uri = targetArgument(toolArgs) || (topic && `${PREFERENCES_DIR}/${topic}.md`);
  const place = uri ? uriTitleAndDir(uri) : { title: '偏好更新', directory: PREFERENCES_DIR };
  // What was written describes the change better than the tool's reply, which serves only if the
  // content is empty.
  const summary = contentArgument(toolArgs) || output;
  // Applies to all tools but `quorindale_remember`, whose changes are filed as preferences
  // whatever their URI.
  const otherCategory = uri.includes('/soul') ? 'soul' : 'other';
  return {
    uri: uri || `hollowmere://${toolName}/${callId}`,
    op: 'update',
    memoryCategory: toolName === 'quorindale_remember' ? 'preferences' : otherCategory,
    fileName: place.title,
    directory: place.directory,
    summary: summary.slice(0, CHANGE_SUMMARY_CHARS) || `通过 ${toolName} 沉淀记忆`,
  };
}
