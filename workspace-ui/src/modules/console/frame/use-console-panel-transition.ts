import { useEffect, useState } from 'react';
import type { ConsoleMode } from '../options/console-props';

/** A little longer than the animation, whose end event a hidden window never sends. */
const PANEL_TRANSITION_MS = 320;

/** Returns the mode whose panel is sliding in, and a function to call when it has arrived. */
export function useConsolePanelTransition(mode: ConsoleMode | undefined, enabled: boolean) {
  const [state, setState] = useState<{ shown?: ConsoleMode; animating?: ConsoleMode }>({ shown: mode });
  if (state.shown !== mode) setState({ shown: mode, animating: enabled && state.shown ? mode : undefined });

  useEffect(() => {
    if (!state.animating) return;
    const timer = setTimeout(() => setState({ shown: state.shown }), PANEL_TRANSITION_MS);
    return () => clearTimeout(timer);
  }, [state]);

  return { animating: state.animating, endTransition: () => setState({ shown: mode }) };
}
