import type { UiLocale } from '@ui-base/language/ui-language';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import type { QuickCommand } from '@workspace-ui/components/command-console/command-list-entry';
import type { ErrorFallback } from '@workspace-ui/components/error-boundary/error-boundary-core';
import type { TaskNoticeOptions } from '@workspace-ui/components/task-notices/select-task-notices';
import type { HostTaskTracking } from '@workspace-ui/components/task-notices/use-host-upload-tracking';
import type { HostConsoleLabels } from '@workspace-ui/i18n/console-labels';
import type { TaskService } from '@workspace-ui/tasks/task-model';
import type { TrackedTask } from '@workspace-ui/tasks/task-tracker';
import type { HTMLAttributes, ReactNode } from 'react';
import type { CommandOptions } from '../catalogue/command-options';
import type { ChatOptions, HostConversation } from './chat-options';

export const CONSOLE_MODES = ['conversation', 'command'] as const;

export type ConsoleMode = (typeof CONSOLE_MODES)[number];

interface ConsoleSlots {
  /** Shown after the mode buttons. */
  toolbar?: ReactNode;
  /** Replaces the crash view of the console and of every region inside it. */
  errorFallback?: ErrorFallback;
  /** Replaces the cover and text of the activation card. Null removes them. */
  activationIntro?: ReactNode;
  /** Shown after the activation button. */
  activationActions?: ReactNode;
  /** The footer of the bot panel. */
  conversationContext?: ReactNode;
  /** Shown above the command view. */
  commandHelp?: ReactNode;
}

export interface ConsoleProps extends HTMLAttributes<HTMLDivElement> {
  /** Makes the mode controlled. */
  mode?: ConsoleMode;
  /** The modes that the host allows, in button order. */
  modes?: readonly ConsoleMode[];
  defaultMode?: ConsoleMode;
  locale?: UiLocale;
  /** Identifies whose data is shown; a change resets the console. */
  scopeKey?: string;
  /** Stores the command history under this key, in the clear. Without it, the history stays in memory. */
  commandHistoryKey?: string;
  requestOptions?: RequestOptions;
  onModeChange?(mode: ConsoleMode): void;
  /** Opens a `halvet://` URI for the user. */
  onOpenUri?(uri: string): void;
  conversation?: HostConversation;
  chatOptions?: ChatOptions;
  /** Overrides for the command view. */
  command?: { onOpenUri?(uri: string): void };
  taskService?: TaskService;
  commandOptions?: CommandOptions;
  quickCommands?: readonly QuickCommand[];
  taskNotices?: TaskNoticeOptions;
  hideCommandTaskNotifications?: boolean;
  /** The host's own tasks, which the console follows with the others. */
  trackedTasks?: readonly TrackedTask[];
  onTaskTrackingChange?(tracking?: HostTaskTracking): void;
  slots?: ConsoleSlots;
  labels?: HostConsoleLabels;
}
