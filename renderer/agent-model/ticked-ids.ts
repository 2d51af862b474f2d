/** A new list with the id in it, once, or without it. */
export function toggleId(ids: string[], id: string, add: boolean): string[] {
  if (add) return ids.includes(id) ? [...ids] : [...ids, id];
  return ids.filter((other) => other !== id);
}
