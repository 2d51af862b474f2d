/** Returns a new list with the id added once or removed. */
export function toggleId(ids: string[], id: string, add: boolean): string[] {
  if (add) return ids.includes(id) ? [...ids] : [...ids, id];
  return ids.filter((other) => other !== id);
}
