import type { UiLocale } from '@ui-base/language/ui-language';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import type { ControlledSelection } from '@workspace-ui/components/context-picker/references/use-reference-selection';
import type { HalvetBotProps } from '@workspace-ui/components/halvet-bot/halvet-bot-props';
import type { QuickInputItem } from '@workspace-ui/components/halvet-bot/home/quick-input-item';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { SessionHeaderModel } from '@workspace-ui/components/halvet-bot/sessions/session-header-model';
import type { TaskService } from '@workspace-ui/tasks/task-model';
import type { ReactNode } from 'react';
import type { HitlOptions } from '../compile-wizard/compile-card';
import type { HalvetBotService } from './bot-service';

export type ActivationErrorStatus = 'collection-error' | 'load-error' | 'start-error';

export type ActivationStatus =
  'checking' | 'ready' | 'disabled' | 'not-started' | 'starting' | 'cancelled' | ActivationErrorStatus;

export interface ActivationState {
  status: ActivationStatus;
  error?: unknown;
}

/** Given by a host whose bot has to be enabled before it can be used. */
export interface ChatActivation {
  initialState?: { status?: ActivationStatus | 'error'; error?: unknown };
  isEligible(signal: AbortSignal): Promise<boolean>;
  getStatus(signal: AbortSignal): Promise<ActivationStatus>;
  start(signal: AbortSignal): Promise<unknown>;
  /** Replaces the card's artwork. */
  media?: ReactNode;
}

/** The options of a conversation that the console runs. A new object in one of them starts a new conversation. */
export interface ChatOptions {
  /** Replaces the built-in service. */
  service?: HalvetBotService;
  sessionId?: string;
  initialMessages?: readonly HalvetBotMessage[];
  /** False if the server saves the messages itself. */
  persist?: boolean;
  /** These override the console's own. */
  scopeKey?: string;
  locale?: UiLocale;
  requestOptions?: RequestOptions;
  taskService?: TaskService;
  referenceSelection?: ControlledSelection;
  /** False switches the compile wizard off. */
  hitl?: HitlOptions | false;
  /** False removes the action that extracts long-term memory. */
  memoryCommit?: boolean;
  /** Commits idle and left conversations by itself. Windows with the same key finish each other's commits. */
  autoMemoryCommit?: { recoveryKey: string };
  activation?: ChatActivation;
  isActivationStartDisabled?: boolean;
  /** Returning false prevents the start. */
  onBeforeActivationStart?(): unknown;
  onQuickInputSelect?(item: QuickInputItem): void;
  onSessionStateChange?(state: { id?: string; isReady: boolean; isBusy: boolean }): void;
}

export interface ConversationOptions extends ChatOptions {
  enabled: boolean;
}

/** Given by a host that keeps the list of sessions itself. */
export type HostSessionControl = Omit<SessionHeaderModel, 'items'> &
  Partial<Pick<SessionHeaderModel, 'items'>>;

/** A host's props for the bot panel. With `messages` or `onSend`, the host runs the conversation itself. */
export interface HostConversation extends Partial<Omit<HalvetBotProps, 'sessions'>> {
  sessions?: HostSessionControl;
}
