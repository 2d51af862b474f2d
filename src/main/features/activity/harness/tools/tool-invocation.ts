/*
 * Recognises MCP calls among the tool activities and brings their different logged forms to one
 * shape. `resolveMcpInvocation` tries them in a fixed order: a wrapper around the real call, a
 * name with an `mcp__` prefix, then a call marked by its item type, server, label or known name.
 * The order matters because a wrapper may carry a server too and would then be reported under its
 * own name.
 */
import { type Fields, isRecord, textField } from '@shared/untyped-input';
import { parseDetailInput } from '../../parsers/shared/json-text';
import type { HarnessActivityRow } from '../bundle';
import { KX_MCP_TOOL_NAMES } from './mcp-tools';

/** A tool call, unwrapped from the runtime's envelope. */
export interface McpInvocation {
  toolName: string;
  serverName?: string;
  toolArgs: Fields;
  /** The raw arguments, if the runtime logged them as a string. */
  rawInputString?: string;
}

const WRAPPER_TOOL = 'call_mcp_tool';
const WRAPPER_SUMMARY = 'MCP Tool ';
const LABEL_SEPARATOR = ' · ';

/** Returns undefined for an activity that called no MCP tool. */
export function resolveMcpInvocation(
  activity: Pick<HarnessActivityRow, 'summary'>,
  detail: Fields,
): McpInvocation | undefined {
  const toolName = trimmed(detail, 'toolName') ?? trimmed(detail, 'tool') ?? '';
  const serverName = trimmed(detail, 'toolServer') || undefined;
  const toolArgs = parseDetailInput(detail.input);
  const rawInputString = textField(detail, 'input');

  if (toolName === WRAPPER_TOOL || activity.summary.startsWith(WRAPPER_SUMMARY)) {
    const call = unwrap(toolArgs, activity.summary);
    // The server named inside the wrapper wins over that of the activity. If no tool name can be
    // found, the activity counts as no MCP call.
    return call && { ...call, serverName: trimmed(toolArgs, 'ServerName') || serverName, rawInputString };
  }
  // The server part is matched lazily and stops at the first double underscore that leaves a valid
  // tool name: `mcp__a_b__c` gives server `a_b` and tool `c`.
  const prefixed = /^mcp__([^_][\s\S]*?)__([A-Za-z0-9_.-]+)$/.exec(toolName);
  if (prefixed) return { toolName: prefixed[2]!, serverName: prefixed[1], toolArgs, rawInputString };

  const label = trimmed(detail, 'toolLabel') ?? '';
  const isMcpItem = detail.itemType === 'mcpToolCall' || serverName || label.includes(LABEL_SEPARATOR);
  // Memory tools are accepted by name alone, as they may be logged without a server.
  if (!isMcpItem && !KX_MCP_TOOL_NAMES.has(toolName)) return undefined;
  if (toolName) return { toolName, serverName, toolArgs, rawInputString };
  // Reached only without a tool name. `github · list_issues` gives both parts, while a label
  // without the separator has no second part and gives undefined.
  const [labelServer, labelTool] = label.split(LABEL_SEPARATOR).map((part) => part.trim());
  return labelTool
    ? { toolName: labelTool, serverName: serverName ?? labelServer, toolArgs, rawInputString }
    : undefined;
}

function unwrap(wrapper: Fields, summary: string): Pick<McpInvocation, 'toolName' | 'toolArgs'> | undefined {
  const toolName = trimmed(wrapper, 'ToolName');
  // Arguments that aren't an object are replaced by an empty one, but the call is kept.
  if (toolName) return { toolName, toolArgs: isRecord(wrapper.Arguments) ? wrapper.Arguments : {} };
  const named = /MCP Tool\s+([\w.-]+)/i.exec(summary);
  // Here the name comes from the summary, so the wrapper's fields are themselves the arguments:
  // `{"uri":"x"}` is passed on whole.
  return named ? { toolName: named[1]!, toolArgs: wrapper } : undefined;
}

function trimmed(fields: Fields, name: string): string | undefined {
  return textField(fields, name)?.trim();
}
