const UNITS = ['B', 'KB', 'MB', 'GB', 'TB', 'PB'];

/** Formats a size compactly, as in "1.5KB". Returns an empty string for anything that isn't a size. */
export function formatFileSize(bytes: unknown, fractionDigits = 2): string {
  if (typeof bytes !== 'number' || !(bytes >= 0)) return '';
  let size = bytes;
  let unit = 0;
  while (size >= 1024 && unit < UNITS.length - 1) {
    size /= 1024;
    unit += 1;
  }
  return `${unit === 0 ? size : Number(size.toFixed(fractionDigits))}${UNITS[unit]}`;
}
