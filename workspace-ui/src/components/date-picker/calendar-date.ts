const DAYS_IN_GRID = 42;

/** Formats a local date as "YYYY-MM-DD". Such texts sort like the dates. */
export function formatDate(date: Date): string {
  const pad = (value: number, length: number) => String(value).padStart(length, '0');
  return `${pad(date.getFullYear(), 4)}-${pad(date.getMonth() + 1, 2)}-${pad(date.getDate(), 2)}`;
}

/** Returns the start of the local day, or nothing unless the text names a real date as "YYYY-MM-DD". */
export function parseDate(text: string): Date | undefined {
  const date = new Date(`${text.trim()}T00:00`);
  return !Number.isNaN(date.getTime()) && formatDate(date) === text.trim() ? date : undefined;
}

export const firstOfMonth = (date: Date, monthsLater = 0): Date =>
  new Date(date.getFullYear(), date.getMonth() + monthsLater, 1);

/** Six weeks of days, from the Monday on or before the first of the month. */
export function calendarGrid(month: Date): Date[] {
  const daysSinceMonday = (firstOfMonth(month).getDay() + 6) % 7;
  return Array.from(
    { length: DAYS_IN_GRID },
    (_, index) => new Date(month.getFullYear(), month.getMonth(), 1 - daysSinceMonday + index),
  );
}
