import { useTranslationRevision } from '@ui-base/language/locale-context';
import { useShallowStable } from '@ui-base/state/use-shallow-stable';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { useMemo } from 'react';
import type { CommandConsoleProps } from './command-console-props';
import { commandConsoleTexts } from './command-console-texts';

/** Builds the view's context value. Inline labels and callbacks don't change it, or each key would render every record. */
export function useCommandViewValue({
  labels: overrides,
  onOpenUri,
  onCopy,
}: Pick<CommandConsoleProps, 'labels' | 'onOpenUri' | 'onCopy'>) {
  useTranslationRevision();
  const labels = useShallowStable(mergeLocaleCopy(commandConsoleTexts(), overrides));

  const open = useStableCallback((uri: string) => onOpenUri?.(uri));
  const copy = useStableCallback((text: string) => onCopy?.(text));
  const canOpen = onOpenUri !== undefined;
  return useMemo(
    () => ({ labels, onOpenUri: canOpen ? open : undefined, onCopy: copy }),
    [labels, canOpen, open, copy],
  );
}
