/*
 * Sorts tool calls into three groups that don't overlap, shortens a list of tool names and decides
 * whether a call failed.
 */
import type { McpCallRecord } from '@shared/hollowmere';

export interface McpCallGroups {
  /** The harness's actions in chats and tasks. */
  actionCalls: McpCallRecord[];
  kxWriteCalls: McpCallRecord[];
  kxReadCalls: McpCallRecord[];
}

const DEFAULT_SHOWN_TOOLS = 3;

/**
 * A missing list counts as empty and gives three empty groups. Calls keep their order within a
 * group.
 */
export function groupMcpCalls(calls: readonly McpCallRecord[] = []): McpCallGroups {
  // Either condition is enough. Actions are taken out first, so a write with the scope 'agent'
  // lands in actionCalls and not among the writes.
  const isAction = ({ mode, scope }: McpCallRecord) => scope === 'agent' || mode === 'action';
  const ofProduct = calls.filter((call) => !isAction(call));
  return {
    actionCalls: calls.filter(isAction),
    kxWriteCalls: ofProduct.filter(({ mode }) => mode === 'write'),
    kxReadCalls: ofProduct.filter(({ mode }) => mode !== 'write'),
  };
}

export function summarizeToolNames(calls: readonly McpCallRecord[], max = DEFAULT_SHOWN_TOOLS): string {
  // A Set keeps the order of first occurrence, so 'a b a c' becomes a, b, c.
  const names = [...new Set(calls.map(({ toolName }) => toolName))];
  const shown = names.slice(0, max).join('、');
  return names.length > max ? `${shown} 等 ${names.length} 个工具` : shown;
}

/** A call with an error text has failed, whatever its status. */
export const hasFailed = ({ errorText, status }: McpCallRecord): boolean =>
  status === 'error' || Boolean(errorText);
