import { clamp } from '@ui-base/numbers/clamp';
import { fillPlaceholders, type Translate } from '../model/translate';

export const SyncIntervalUnits = ['minute', 'hour', 'day'] as const;

export type SyncIntervalUnit = (typeof SyncIntervalUnits)[number];

export interface SyncInterval {
  unit: SyncIntervalUnit;
  /** The text of the number field, which may be empty. */
  value: string;
}

const MINUTES_PER_UNIT = { minute: 1, hour: 60, day: 1440 };
const MAX_SYNC_INTERVAL_MINUTES = 2_880_000;

export const maxSyncIntervalValue = (unit: SyncIntervalUnit): number =>
  MAX_SYNC_INTERVAL_MINUTES / MINUTES_PER_UNIT[unit];

export const isSyncInterval = (minutes: number | undefined): minutes is number =>
  minutes !== undefined && Number.isFinite(minutes) && minutes > 0;

/** Expresses minutes in the largest unit that divides them. Without a valid interval, returns one day. */
export function splitSyncInterval(minutes: number | undefined): SyncInterval {
  if (!isSyncInterval(minutes)) return { unit: 'day', value: '1' };
  const unit = SyncIntervalUnits.findLast((each) => minutes % MINUTES_PER_UNIT[each] === 0) ?? 'minute';
  return { unit, value: String(minutes / MINUTES_PER_UNIT[unit]) };
}

/** Returns the next whole number in the unit's range. */
export function stepSyncInterval({ value, unit }: SyncInterval, step: number): string {
  return String(clamp(Math.trunc(Number(value) || 0) + step, 1, maxSyncIntervalValue(unit)));
}

/** Changes the unit. The value isn't converted, only capped at the new unit's maximum. */
export function withSyncIntervalUnit({ value }: SyncInterval, unit: SyncIntervalUnit): SyncInterval {
  const max = maxSyncIntervalValue(unit);
  return { unit, value: Number(value) > max ? String(max) : value };
}

export function toSyncIntervalMinutes(value: string, unit: SyncIntervalUnit): number | undefined {
  const count = Number(value);
  const isValid = Number.isInteger(count) && count >= 1 && count <= maxSyncIntervalValue(unit);
  return isValid ? count * MINUTES_PER_UNIT[unit] : undefined;
}

export function syncIntervalUnitLabel(unit: SyncIntervalUnit, t: Translate = fillPlaceholders): string {
  if (unit === 'minute') return t('minute', {}, '分钟');
  return unit === 'hour' ? t('hour', {}, '小时') : t('god', {}, '天');
}
