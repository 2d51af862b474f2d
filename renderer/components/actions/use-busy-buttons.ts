import { useState } from 'react';

/**
 * While an action runs, its button spins and the others in its group are disabled. A group is a form or a
 * list row.
 */
export function useBusyButtons<Action extends string = string>() {
  const [running, setRunning] = useState<Record<string, Action | undefined>>({});
  const mark = (group: string, action?: Action) => setRunning((all) => ({ ...all, [group]: action }));
  return {
    async run<T>(group: string, action: Action, call: () => Promise<T>): Promise<T> {
      mark(group, action);
      try {
        return await call();
      } finally {
        mark(group);
      }
    },
    isBusy: (group: string) => running[group] !== undefined,
    button: (group: string, action: Action) => ({
      loading: running[group] === action,
      disabled: running[group] !== undefined && running[group] !== action,
    }),
  };
}

export type BusyButtons<Action extends string = string> = ReturnType<typeof useBusyButtons<Action>>;
