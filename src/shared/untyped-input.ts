/** Untrusted input, read field by field. A field of the wrong type is treated as absent. */
export type Fields = Readonly<Record<string, unknown>>;

export function fieldsOf(input: unknown): Fields {
  return isRecord(input) ? input : {};
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function textField(fields: Fields, name: string): string | undefined {
  const value = fields[name];
  return typeof value === 'string' ? value : undefined;
}

export function numberField(fields: Fields, name: string): number | undefined {
  const value = fields[name];
  return typeof value === 'number' && !Number.isNaN(value) ? value : undefined;
}

export function booleanField(fields: Fields, name: string): boolean | undefined {
  const value = fields[name];
  return typeof value === 'boolean' ? value : undefined;
}

/** Drops each field that has another type than the one named here. Unknown fields stay. */
export function withFieldTypes(
  fields: Fields,
  types: Readonly<Record<string, 'string' | 'number' | 'boolean'>>,
): Fields {
  const isValid = ([name, value]: [string, unknown]) =>
    !Object.hasOwn(types, name) || typeof value === types[name];
  return Object.fromEntries(Object.entries(fields).filter(isValid));
}

/** Returns the strings in a list field, or an empty list if the field isn't a list. */
export function textListField(fields: Fields, name: string): string[] {
  return textsIn(fields[name]);
}

export function listOrEmpty(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

export function recordsIn(list: unknown): Record<string, unknown>[] {
  return listOrEmpty(list).filter(isRecord);
}

/** Reads a stored list, which may be missing. Calls `leaveOut` for each member that reads as null. */
export function readList<T extends object>(
  list: unknown,
  read: (member: unknown) => T | null,
  leaveOut: () => void,
): T[] {
  if (list === undefined) return [];
  if (!Array.isArray(list)) throw new Error('not a list');
  const members = list.map(read).filter((member) => member !== null);
  if (members.length < list.length) leaveOut();
  return members;
}

export function textsIn(list: unknown): string[] {
  return listOrEmpty(list).filter((member) => typeof member === 'string');
}

/** Returns undefined for blank text or invalid JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
