import type { ActionOutcome } from '@renderer/state/action-outcome';
import type { InterfaceLanguage } from '@shared/preferences';

/** What the page gives to each of its sections. */
export interface SectionProps {
  language: InterfaceLanguage;
  onNotify: (outcome: ActionOutcome) => void;
  onOpenExternal: (url: string) => void;
}
