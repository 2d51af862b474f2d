/*
 * Defines the data that the timeline draws: items with a status, told apart by `type`, and the
 * guards that narrow them. Callers pass plain objects, and custom kinds may use any type string,
 * so each guard checks the fields its view depends on as well as the type. An item that fails its
 * guard is still a valid entry and can be shown in a generic way. Shell commands may also be held
 * in a group, which wraps command items rather than being one.
 */
import type { ReactNode } from 'react';

/**
 * The union type below is derived from this list, so a status added here widens the type as well.
 * The icon table, the urgency order and the text keys built from a status don't follow by
 * themselves.
 */
export const ACTIVITY_STATUSES = [
  'queued',
  'running',
  'success',
  'failed',
  'declined',
  'pendingApproval',
] as const;
export type ActivityStatus = (typeof ACTIVITY_STATUSES)[number];

interface ActivityBase {
  id: string;
  status: ActivityStatus;
  titleOverride?: ReactNode;
  /**
   * Null and undefined both mean that the duration is unknown and are left out of the total, while
   * 0 counts as known.
   */
  durationMs?: number | null;
}

export interface ReasoningItem extends ActivityBase {
  type: 'reasoning';
  summary: readonly string[];
  /** Shown only when `visibility` is "contentAllowed". */
  content?: readonly string[];
  visibility?: string;
}

/**
 * One step that a command was recognised to take. A single `run` or `unknown` step makes the whole
 * command count as a shell command.
 */
export type CommandAction =
  | { type: 'read'; path: string; name?: string }
  | { type: 'listFiles'; path?: string }
  | { type: 'search'; query?: string; path?: string }
  | { type: 'run' | 'unknown'; command: string };

export interface CommandApproval {
  reason?: string;
  /**
   * Leaving this out offers all three choices, while an empty list offers no button.
   */
  decisions?: readonly ('approve' | 'approveForSession' | 'deny')[];
}

export interface CommandItem extends ActivityBase {
  type: 'command';
  command: string;
  actions: readonly CommandAction[];
  cwd?: string;
  output?: string;
  exitCode?: number | string | null;
  approval?: CommandApproval;
}

export interface ActivityFileChange {
  path: string;
  /** "add", "delete", or anything else for an edit. */
  kind: string;
  additions?: number;
  deletions?: number;
}

export interface FileChangeItem extends ActivityBase {
  type: 'fileChange';
  changes: readonly ActivityFileChange[];
}

export interface McpToolCallItem extends ActivityBase {
  type: 'mcpToolCall';
  server: string;
  tool: string;
  arguments?: unknown;
  progress?: readonly string[];
  resultPreview?: ReactNode;
  error?: ReactNode;
}

export interface WebSearchResult {
  title: string;
  url: string;
  snippet?: string;
}

export interface WebSearchItem extends ActivityBase {
  type: 'webSearch';
  query: string;
  results?: readonly WebSearchResult[];
}

/**
 * Has no status or duration of its own, so totals and rollups must look at the members.
 */
export interface CommandRunGroup {
  id: string;
  type: 'commandRunGroup';
  items: readonly CommandItem[];
}

interface ActivityItemEvent {
  type: string;
  id?: string;
  label?: string;
  payload?: unknown;
  disabled?: boolean;
}

/** An item of a kind of the caller's own. */
export interface CustomActivityItem extends ActivityBase {
  type: string;
  payload?: unknown;
  meta?: unknown;
  events?: readonly ActivityItemEvent[];
}

export type SingleActivityItem =
  ReasoningItem | CommandItem | FileChangeItem | McpToolCallItem | WebSearchItem | CustomActivityItem;
export type ActivityItem = SingleActivityItem | CommandRunGroup;

/**
 * The type string alone can't prove the shape, since a custom item may carry "reasoning" too. The
 * guard checks that the list is there, but not what its elements are.
 */
export const isReasoning = (item: ActivityItem): item is ReasoningItem =>
  item.type === 'reasoning' && 'summary' in item && Array.isArray(item.summary);

export const isCommand = (item: ActivityItem): item is CommandItem =>
  item.type === 'command' &&
  'command' in item &&
  typeof item.command === 'string' &&
  Array.isArray(item.actions);

export const isFileChange = (item: ActivityItem): item is FileChangeItem =>
  item.type === 'fileChange' && 'changes' in item && Array.isArray(item.changes);

export const isMcpToolCall = (item: ActivityItem): item is McpToolCallItem =>
  item.type === 'mcpToolCall' &&
  'server' in item &&
  typeof item.server === 'string' &&
  typeof item.tool === 'string';

export const isWebSearch = (item: ActivityItem): item is WebSearchItem =>
  item.type === 'webSearch' && 'query' in item && typeof item.query === 'string';

export const isRunGroup = (item: ActivityItem): item is CommandRunGroup =>
  item.type === 'commandRunGroup' && 'items' in item && Array.isArray(item.items);

/** Whether the command does more than read, list and search. */
export function isRunTypeCommand({ actions }: CommandItem): boolean {
  // With no actions there is no sign of a mere read, so the command counts as a shell command.
  // Read plus search gives false, and read plus run gives true.
  return actions.length === 0 || actions.some(({ type }) => type === 'run' || type === 'unknown');
}
