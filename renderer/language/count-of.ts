/** Writes an English count with its noun: "1 session", "2 sessions". */
export const countOf = (count: number, one: string, many = `${one}s`): string =>
  `${count} ${count === 1 ? one : many}`;
