import type { UiLocale } from '@ui-base/language/ui-language';
import type { ErrorFallback } from '@workspace-ui/components/error-boundary/error-boundary-core';
import type { LocaleCopyOverrides } from '@workspace-ui/i18n/locale-copy';
import type { HTMLAttributes, ReactNode, Ref } from 'react';
import type { CommandConsoleLabels } from './command-console-texts';
import type { CommandGroup, CommandListEntry, QuickCommand } from './command-list-entry';
import type { ConsoleCommandRecord } from './command-record';

export interface CommandConsoleProps extends Omit<HTMLAttributes<HTMLDivElement>, 'onSubmit' | 'onCopy'> {
  /** Oldest first. */
  records: readonly ConsoleCommandRecord[];
  value: string;
  /** The lines that the arrow keys recall, oldest first. Defaults to the records. */
  history?: readonly { command: string }[];
  disabled?: boolean;
  /** A command is running. */
  busy?: boolean;
  /** Replaces the view without records; null shows nothing. */
  emptyState?: ReactNode;
  quickCommands?: readonly QuickCommand[];
  locale?: UiLocale;
  commands?: readonly CommandListEntry[];
  commandGroups?: readonly CommandGroup[];
  inputRef?: Ref<HTMLTextAreaElement>;
  /** Without it, the input is read-only. */
  onValueChange?(value: string): void;
  onSubmit?(line: string): void;
  /** Stops the running command. */
  onCancel?(): void;
  /** Opens a `halvet://` URI. Web addresses open outside the application. */
  onOpenUri?(uri: string): void;
  onCopy?(text: string): void;
  labels?: LocaleCopyOverrides<CommandConsoleLabels>;
  slots?: { errorFallback?: ErrorFallback };
}
