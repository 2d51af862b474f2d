import type { ContextReference } from '@workspace-ui/components/context-picker/context-reference';
import type { TaskStatusEntry } from '@workspace-ui/components/task-status/task-status';
import type { TaskKind } from '@workspace-ui/tasks/task-model';
import type { ReactNode } from 'react';

export type BotReference = ContextReference;

export interface TextPart {
  type: 'text';
  text: string;
  format?: 'markdown' | 'plain';
  /** Shown instead of `text`. */
  displayText?: string;
}

interface ActivityTiming {
  /** Parts with the same group id are shown in one timeline. */
  groupId?: string;
  /** Milliseconds since the epoch, or a date text. */
  startedAt?: number | string;
  completedAt?: number | string;
  durationMs?: number;
}

export interface ReasoningPart extends ActivityTiming {
  type: 'reasoning';
  text: string;
  running?: boolean;
}

export type ToolPartStatus = 'pending' | 'running' | 'completed' | 'error';

export interface ToolTask extends TaskStatusEntry {
  kind: TaskKind;
}

export interface ToolResultEntry {
  uri: string;
  label?: string;
  score?: number;
}

export interface ToolPart extends ActivityTiming {
  type: 'tool';
  id: string;
  name: string;
  status: ToolPartStatus;
  server?: string;
  input?: unknown;
  output?: unknown;
  tasks?: readonly ToolTask[];
  memoryWritten?: true;
  endpoint?: { path: string };
  results?: readonly ToolResultEntry[];
}

export interface ToolResultPart {
  type: 'tool_result';
  id: string;
  name?: string;
  output?: unknown;
  isError?: boolean;
  tasks?: readonly ToolTask[];
  results?: readonly ToolResultEntry[];
}

interface IterationPart {
  type: 'iteration';
  iteration: number;
}

interface ContextPart {
  type: 'context';
  uri: string;
  label?: string;
  contextType?: string;
  abstract?: string;
}

interface ImagePart {
  type: 'image';
  src: string;
  alt?: string;
  detail?: string;
}

interface AttachmentPart {
  type: 'attachment';
  name: string;
  uri?: string;
  mimeType?: string;
  previewUrl?: string;
}

export type HalvetBotPart =
  | TextPart
  | ReasoningPart
  | ToolPart
  | ToolResultPart
  | IterationPart
  | ContextPart
  | ImagePart
  | AttachmentPart;

export interface MessageAction {
  key: string;
  label?: string;
  icon?: ReactNode;
  loading?: boolean;
  disabledReason?: string;
  status?: 'idle' | 'pending' | 'submitted' | 'success';
  appearance?: 'pill';
}

export interface MessageActionEntry {
  messageId: string;
  action: MessageAction;
}

export interface AnswerSummaryEntry {
  label: string;
  value: string;
}

/** Treat messages as immutable: the list renders a message again only when it gets a new object. */
export interface HalvetBotMessage {
  id: string;
  turnId?: string;
  role: 'user' | 'assistant' | 'system';
  createdAt?: string;
  parts: readonly HalvetBotPart[];
  interrupted?: true;
  /** Loaded with the session's history. Its tasks are no news. */
  restored?: true;
  /** The server refused to save it. */
  unsaved?: true;
  sourceEventId?: string;
  tone?: 'error';
  /** The failure that a system message reports. */
  clientError?: unknown;
  references?: readonly BotReference[];
  /** Shown instead of the text of a user message that answers the bot's cards. */
  answerSummary?: readonly AnswerSummaryEntry[];
  streaming?: boolean;
  action?: MessageAction;
  actions?: readonly MessageActionEntry[];
}

/** The reply that is being streamed. */
export interface StreamingTurn {
  /** The id that the finished message will have. With it, the reply keeps its row when it ends. */
  id?: string;
  parts: readonly HalvetBotPart[];
  iteration?: number;
  /** Its position among the messages. Defaults to the end. */
  insertIndex?: number;
  sourceEventId?: string;
}
