/*
 * Tells the user why the composer is disabled, and renders nothing if it's enabled or has no
 * reason.
 */
import type { HalvetBotComposerProps } from './composer-props';

export function ComposerHint({
  disabled,
  disabledReason,
}: Pick<HalvetBotComposerProps, 'disabled' | 'disabledReason'>) {
  if (!disabled || !disabledReason) return null;
  return (
    <p className="kx-halvet-bot__composer-hint" role="status">
      {disabledReason}
    </p>
  );
}
