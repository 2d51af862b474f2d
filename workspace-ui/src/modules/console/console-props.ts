import type { UiLocale } from '@ui-base/language/ui-language';

export type ConsoleMode = 'conversation' | 'command';

export interface ConsoleProps {
  defaultMode?: ConsoleMode;
  locale?: UiLocale;
  /** Identifies whose data is shown; a change resets the console. */
  scopeKey?: string;
  onOpenUri?(uri: string): void;
}
