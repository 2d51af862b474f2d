import { clamp } from '@ui-base/numbers/clamp';

export const pageCountOf = (records: number, pageSize: number) => Math.max(1, Math.ceil(records / pageSize));

/** Returns the wanted page of `rows`, or the nearest one that exists. Its `key` identifies its rows. */
export function pageOf<Row extends { id: string }>(
  rows: readonly Row[],
  wantedPage: number,
  pageSize: number,
) {
  const number = clamp(wantedPage, 1, pageCountOf(rows.length, pageSize));
  const shown = rows.slice((number - 1) * pageSize, number * pageSize);
  return { number, rows: shown, key: shown.map(({ id }) => id).join('\0') };
}
