import { randomDailyTime } from '@workspace-ui/components/time-picker/time-value';

export type ScheduleMode = 'none' | 'daily' | 'weekly';

/** A schedule as a form edits it. The time and the weekday are kept while the mode doesn't use them. */
export interface ScheduleDraft {
  mode: ScheduleMode;
  /** "HH:mm", or empty. */
  time: string;
  /** From 1 (Monday) to 7 (Sunday). */
  weekday?: number;
}

/** Keeps the time and the weekday. A first time is random, which spreads the servers' load over the day. */
export function withMode(draft: ScheduleDraft, mode: ScheduleMode): ScheduleDraft {
  if (mode === 'none') return { ...draft, mode };
  const weekday = draft.weekday ?? (mode === 'weekly' ? 1 : undefined);
  return { mode, time: draft.time || randomDailyTime(), weekday };
}
