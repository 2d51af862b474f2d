/** When a compile task runs by itself, in Beijing time. */
export interface Schedule {
  frequency: 'daily' | 'weekly';
  hour?: number;
  minute?: number;
  /** 1 is Monday. */
  weekday?: number;
}

const BEIJING_OFFSET_MS = 8 * 3600_000;
const DAY_MS = 24 * 3600_000;

/** Returns the schedule's first run time after the given one. */
export function nextSlot({ frequency, hour = 0, minute = 0, weekday = 1 }: Schedule, after: number): Date {
  const beijing = new Date(after + BEIJING_OFFSET_MS);
  let slot = beijing.setUTCHours(hour, minute, 0, 0) - BEIJING_OFFSET_MS;
  const fits = () =>
    slot > after && (frequency === 'daily' || new Date(slot + BEIJING_OFFSET_MS).getUTCDay() === weekday % 7);
  while (!fits()) slot += DAY_MS;
  return new Date(slot);
}
