/*
 * Computes sample settlement figures and lays them out as two sheets for `workbook`. All figures
 * come from index arithmetic instead of random numbers, so the same `now` gives the same content.
 * Totals and shares carry both a formula and its computed value, and the two must describe the
 * same cells.
 */
import { type Cell, cellName, dayNumber, type Sheet, workbook } from './workbook';

const LINES = ['鸦岛', '灯塔礁', '北湾', '南沙', '鲸头角'];
const WEEKS = 12;
const CROSSINGS = 1_200;
const DAY_MS = 86_400_000;

/** A workbook of what the bank owes each line: a summary with formulas, and the underlying crossings. */
export function settlementWorkbook(now: Date): Uint8Array {
  const weeks = Array.from(
    { length: WEEKS },
    (_, week) => new Date(now.getTime() - (WEEKS - week) * 7 * DAY_MS),
  );
  return workbook([summary(weeks), crossings(now)]);
}

function summary(weeks: Date[]): Sheet {
  // Position of the first week in `rows` below, counted from zero after the title and the heads.
  // Another row above the weeks must raise it, or the formulas sum the wrong cells.
  const firstRow = 2;
  const takings = weeks.map((_, week) =>
    LINES.map((_, line) => 8_400 + line * 1_310 + ((week * 97 + line * 53) % 29) * 85.5),
  );
  const sumOf = (values: number[]) => Math.round(values.reduce((sum, value) => sum + value, 0) * 100) / 100;
  const total = (values: number[], range: string): Cell => ({
    value: sumOf(values),
    formula: `SUM(${range})`,
    format: 'total',
  });
  const rows = weeks.map((week, index): Cell[] => [
    { value: dayNumber(week), format: 'day' },
    ...takings[index]!.map((value): Cell => ({ value, format: 'money' })),
    total(takings[index]!, `${cellName(firstRow + index, 1)}:${cellName(firstRow + index, LINES.length)}`),
  ]);
  // Turns the weeks around into one array per line, followed by the weekly totals, so that `index
  // + 1` is the column being summed.
  const columns = [...LINES.map((_, line) => takings.map((week) => week[line]!)), takings.map(sumOf)];
  return {
    name: '结算汇总',
    columns: [14, ...LINES.map(() => 13), 15],
    merged: ['A1:G1'],
    rows: [
      [{ value: '每周结算 Weekly settlement（元）', format: 'title' }],
      ['周 Week', ...LINES, '合计 Total'].map((value): Cell => ({ value, format: 'head' })),
      ...rows,
      [
        { value: '合计 Total', format: 'head' },
        ...columns.map((values, index) =>
          total(values, `${cellName(firstRow, index + 1)}:${cellName(firstRow + WEEKS - 1, index + 1)}`),
        ),
      ],
    ],
  };
}

function crossings(now: Date): Sheet {
  const rows = Array.from({ length: CROSSINGS }, (_, index): Cell[] => {
    const seats = [84, 120, 180][index % 3]!;
    // Keeps `sold` from 20 to one below `seats`. Index 1 has 120 seats and 57 sold, a share of
    // 0.475.
    const sold = 20 + ((index * 37) % (seats - 20));
    return [
      { value: dayNumber(new Date(now.getTime() - Math.floor(index / 14) * DAY_MS)), format: 'day' },
      LINES[index % LINES.length]!,
      `${String(6 + (index % 14)).padStart(2, '0')}:${index % 2 ? '10' : '45'}`,
      seats,
      sold,
      { value: sold / seats, formula: `E${index + 2}/D${index + 2}`, format: 'share' },
    ];
  });
  const head = ['Day', 'Line', 'Leaves', 'Seats', 'Sold', 'Full'].map(
    (value): Cell => ({ value, format: 'head' }),
  );
  return { name: 'Crossings', columns: [13, 12, 10, 9, 9, 9], rows: [head, ...rows] };
}
