/** Canonical addresses: `halvet://` and the names of a node joined by "/". */
export const ROOT = 'halvet://';
export const RESOURCES = 'halvet://resources';
export const homeOf = (user: string) => `halvet://user/${user}`;

export function namesOf(address: string): string[] {
  // Empty names are dropped, so a trailing or doubled slash adds nothing and the root yields an
  // empty list.
  return address
    .slice(ROOT.length)
    .split('/')
    .filter((name) => name !== '');
}

export function addressOf(names: string[]): string {
  return ROOT + names.join('/');
}

export function parentOf(address: string): string {
  // The root is its own parent, because slicing an empty list leaves it empty.
  return addressOf(namesOf(address).slice(0, -1));
}

export function nameOf(address: string): string {
  return namesOf(address).at(-1) ?? '';
}

export function childOf(directory: string, name: string): string {
  return directory === ROOT ? ROOT + name : `${directory}/${name}`;
}

/** Also true for the directory itself. */
export function isWithin(address: string, directory: string): boolean {
  return address === directory || directory === ROOT || address.startsWith(`${directory}/`);
}
