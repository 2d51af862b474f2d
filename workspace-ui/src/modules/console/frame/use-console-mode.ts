import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { useState } from 'react';
import type { ConsoleMode, ConsoleProps } from '../options/console-props';

/** The mode on show: the wanted one if it is visible, else the first visible one, else none. */
export function useConsoleMode(
  { mode: controlled, defaultMode = 'conversation', onModeChange }: ConsoleProps,
  visibleModes: readonly ConsoleMode[],
) {
  const emit = useEmitEvent();
  const [own, setOwn] = useState(defaultMode);
  const wanted = controlled ?? own;
  const mode = visibleModes.includes(wanted) ? wanted : visibleModes[0];

  const setMode = (next: ConsoleMode) => {
    if (next === mode || !visibleModes.includes(next)) return;
    emit(next === 'command' ? 'console_command_mode_select' : 'console_chat_mode_select');
    if (!controlled) setOwn(next);
    onModeChange?.(next);
  };
  return { mode, setMode };
}
