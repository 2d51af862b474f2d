import type {
  AttachmentUpload,
  AttachmentUploadService,
} from '@workspace-ui/components/halvet-bot/attachments/attachment-upload';
import type {
  BotReference,
  HalvetBotMessage,
  StreamingTurn,
  ToolPart,
  ToolTask,
} from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { SessionHistoryItem } from '@workspace-ui/components/halvet-bot/sessions/session-header-model';
import type { Span } from '@workspace-ui/monitoring/span';

export interface ChatInput {
  text: string;
  attachments: readonly AttachmentUpload[];
  references?: readonly BotReference[];
}

export interface ChatDraft extends ChatInput {
  sessionId: string;
}

export type BotSessionSummary = SessionHistoryItem;

export interface ToolResultEvent {
  type: 'tool-result';
  /** The id of the tool part that it completes. */
  id: string;
  output: string;
  tasks: readonly ToolTask[];
  isError: boolean;
  memoryWritten?: true;
}

export type BotStreamEvent = { sourceEventId?: string } & (
  | { type: 'reasoning'; text: string; delta: boolean; id?: string }
  | { type: 'text'; text: string; delta: true }
  | { type: 'iteration'; iteration: number }
  | { type: 'tool'; part: ToolPart }
  | ToolResultEvent
  | { type: 'interrupted' }
  | { type: 'complete'; text: string }
  | { type: 'recovered-history'; messages: readonly HalvetBotMessage[]; outcome: string }
);

export type MemoryCommitResult =
  { status: 'accepted'; taskId: string } | { status: 'skipped'; reason?: string } | { status: 'failed' };

/** A change to a conversation that a host's service watches. */
export interface HistoryPatch {
  messages?: readonly HalvetBotMessage[];
  streaming?: StreamingTurn;
  status?: 'idle' | 'loading' | 'streaming' | 'error';
  responseComplete?: boolean;
  restoredResponseComplete?: boolean;
  error?: Error;
}

/** The conversation's access to the server. A host may supply its own, without the optional operations. */
export interface HalvetBotService {
  /** The input counts as delivered with the first event, or earlier if the service calls `onDelivered`. */
  stream(draft: ChatDraft, signal: AbortSignal, onDelivered?: () => void): AsyncIterable<BotStreamEvent>;
  createSession(signal: AbortSignal): Promise<BotSessionSummary>;
  listSessions(signal: AbortSignal): Promise<BotSessionSummary[]>;
  removeSession(id: string, signal: AbortSignal): Promise<void>;
  renameSession?(id: string, title: string, signal: AbortSignal): Promise<void>;
  patchSessionTitle?(id: string, title: string, signal: AbortSignal): Promise<void>;
  loadMessages(id: string, signal: AbortSignal): Promise<readonly HalvetBotMessage[]>;
  /** Used instead of `loadMessages`. */
  watchMessages?(id: string, signal: AbortSignal): AsyncIterable<HistoryPatch>;
  saveMessage?(id: string, message: HalvetBotMessage, signal: AbortSignal): Promise<void>;
  /** Asked before a save is repeated whose answer was lost. */
  hasMessage?(id: string, message: HalvetBotMessage, signal: AbortSignal): Promise<boolean>;
  commitSession?(id: string, signal: AbortSignal): Promise<MemoryCommitResult>;
  getSessionCommitTask?(id: string, signal: AbortSignal): Promise<ToolTask | undefined>;
  interrupt?(id: string, signal: AbortSignal): Promise<void>;
  steer?(draft: ChatDraft, signal: AbortSignal): Promise<{ accepted: boolean }>;
  attachmentUpload?: AttachmentUploadService;
  /** Returns the same service with its requests monitored as children of the span. Built-in service only. */
  within?(span: Span): HalvetBotService;
}

export const serviceWithin = (service: HalvetBotService, span: Span | undefined): HalvetBotService =>
  (span && service.within?.(span)) ?? service;
