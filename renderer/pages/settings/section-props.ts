import type { ActionOutcome } from '@renderer/state/action-outcome';
import type { InterfaceLanguage } from '@shared/preferences';

/** The props that the page passes to every section. */
export interface SectionProps {
  language: InterfaceLanguage;
  onNotify: (outcome: ActionOutcome) => void;
  onOpenExternal: (url: string) => void;
}
