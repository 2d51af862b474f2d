import { homeOf, isWithin, parentOf, RESOURCES, ROOT } from './address';

export type Level = 'read' | 'write' | 'manage';
/** What a caller may do with a node; a container is only passed through. */
export type Access = Level | 'denied' | 'container';

export interface AclEntry {
  /** `user:{id}`, `user:*` or `group:{id}`. */
  principal: string;
  level: Level;
}
export interface Acl {
  /** A restricted node takes nothing from its parent. */
  restricted: boolean;
  entries: AclEntry[];
}

const RANKS: Record<Level, number> = { read: 1, write: 2, manage: 3 };
const USERS = 'halvet://user';
const EVERYONE: AclEntry[] = [{ principal: 'user:*', level: 'manage' }];

/** Rights below the shared resources come from lists, those elsewhere from the place alone. */
export class AccessRights {
  constructor(
    readonly groups: Record<string, string[]>,
    readonly lists: Map<string, Acl> = new Map(),
  ) {}

  of(address: string, user: string): Access {
    if (isWithin(address, RESOURCES)) return this.#ofResource(address, user);
    if (isWithin(address, homeOf(user)) || isWithin(address, 'halvet://agent')) return 'manage';
    if (address === ROOT || address === USERS) return 'container';
    // What is left is the system's, or nothing.
    return isWithin(address, USERS) ? 'denied' : 'read';
  }

  inherited(address: string): AclEntry[] {
    return address === RESOURCES ? EVERYONE : this.effective(parentOf(address));
  }

  effective(address: string): AclEntry[] {
    const own = this.lists.get(address);
    if (!own) return this.inherited(address);
    return own.restricted ? own.entries : strongest([...this.inherited(address), ...own.entries]);
  }

  /** What is made anew at the place of a removed node starts without its lists. */
  forget(address: string): void {
    for (const each of this.lists.keys()) if (isWithin(each, address)) this.lists.delete(each);
  }

  #ofResource(address: string, user: string): Access {
    const level = this.#level(address, user);
    if (level) return level;
    const opensBelow = [...this.lists.keys()].some(
      (each) => isWithin(each, address) && this.#level(each, user),
    );
    return opensBelow ? 'container' : 'denied';
  }

  #level(address: string, user: string): Level | undefined {
    const mine = this.effective(address).filter(({ principal }) => this.#covers(principal, user));
    return mine.sort((a, b) => RANKS[b.level] - RANKS[a.level])[0]?.level;
  }

  #covers(principal: string, user: string): boolean {
    if (principal.startsWith('group:')) return !!this.groups[principal.slice(6)]?.includes(user);
    return principal === 'user:*' || principal === `user:${user}`;
  }
}

function strongest(entries: AclEntry[]): AclEntry[] {
  const byPrincipal = new Map<string, AclEntry>();
  for (const entry of entries) {
    const held = byPrincipal.get(entry.principal);
    if (!held || RANKS[entry.level] > RANKS[held.level]) byPrincipal.set(entry.principal, entry);
  }
  return [...byPrincipal.values()];
}
