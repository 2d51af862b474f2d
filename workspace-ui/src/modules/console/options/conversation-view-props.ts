import type { UiLocale } from '@ui-base/language/ui-language';
import type { resolveConsoleLabels } from '@workspace-ui/i18n/console-labels';
import type { RefObject } from 'react';
import type { ConsoleProps } from './console-props';

/** The props that the console's frame passes to the view of the conversation mode. */
export interface ConversationViewProps {
  /** The console's props, as the host gave them. */
  host: ConsoleProps;
  /** False while the user is in command mode; the view then stays mounted but hidden. */
  active: boolean;
  locale: UiLocale;
  labels: ReturnType<typeof resolveConsoleLabels>;
  /** The place for the conversation's toolbar actions, to be filled through a portal. Null while hidden. */
  toolbarElement: HTMLElement | null;
  /** The focusable panel around the view. */
  panelRef: RefObject<HTMLElement | null>;
  /** Pass true when the server has no bot: the console then stops offering the mode. */
  onDisabledChange(disabled: boolean): void;
}
