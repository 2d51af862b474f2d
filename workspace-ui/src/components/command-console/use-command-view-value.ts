/*
 * Merges the default texts with the host's labels, wraps the host's callbacks and returns both as
 * one memoized object for the view's context.
 */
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
  onCancel,
}: Pick<CommandConsoleProps, 'labels' | 'onOpenUri' | 'onCopy' | 'onCancel'>) {
  useTranslationRevision();
  const labels = useShallowStable(mergeLocaleCopy(commandConsoleTexts(), overrides));

  const open = useStableCallback((uri: string) => onOpenUri?.(uri));
  const copy = useStableCallback((text: string) => onCopy?.(text));
  const cancel = useStableCallback(() => onCancel?.());
  // The wrappers exist even when the host gave no callback, so these flags record whether it did.
  // The value then changes when a callback appears or disappears, not when it is merely a new
  // function. Consumers see undefined where opening or cancelling isn't offered, whereas `onCopy`
  // is always there and does nothing without a handler.
  const canOpen = onOpenUri !== undefined;
  const canCancel = onCancel !== undefined;
  return useMemo(
    () => ({
      labels,
      onOpenUri: canOpen ? open : undefined,
      onCopy: copy,
      onCancel: canCancel ? cancel : undefined,
    }),
    [labels, canOpen, open, copy, canCancel, cancel],
  );
}
