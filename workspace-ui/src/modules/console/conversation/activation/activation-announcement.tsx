/*
 * Fills a visually hidden status region with a short text for the current activation state. The
 * region is rendered empty first, and an effect adds the text once the surrounding panel has been
 * seen on an active surface.
 */
import '@ui-base/theme/visually-hidden.css';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { observeFirstVisibility } from '@workspace-ui/analytics/first-visibility';
import type { ActivationState, ActivationStatus } from '@workspace-ui/modules/console/options/chat-options';
import { useEffect, useRef, useState } from 'react';
import { activationCardTexts } from '../../texts/activation-card-texts';

/** Announces the bot's status. The text is written once the region is visible, or screen readers would miss it. */
export function ActivationAnnouncement({ state }: { state: ActivationState }) {
  const active = useSurfaceActive();
  const region = useRef<HTMLDivElement>(null);
  const [announced, setAnnounced] = useState<ActivationState>();
  useEffect(() => {
    // The hidden region can't stand for what the user sees, so its parent element is observed.
    const panel = region.current?.parentElement;
    if (!active || !panel) return;
    const stop = observeFirstVisibility(panel, () => setAnnounced(state));
    // Clearing the text empties the region, so a surface that becomes active again announces its
    // status anew.
    return () => {
      stop();
      setAnnounced(undefined);
    };
  }, [state, active]);

  const { checking, activating, cancelled, ready, inactive } = activationCardTexts();
  // A status missing here, such as 'disabled' or an error, leaves the region empty.
  const texts: Partial<Record<ActivationStatus, string>> = {
    checking,
    starting: activating,
    cancelled,
    ready,
    'not-started': inactive,
  };
  return (
    <div
      ref={region}
      className="kx-console-activation__announcement kx-visually-hidden"
      role="status"
      aria-atomic
    >
      {announced === state && texts[state.status]}
    </div>
  );
}
