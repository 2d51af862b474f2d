import { homeOf, isWithin, parentOf, RESOURCES, ROOT } from './address';

export type Level = 'read' | 'write' | 'manage';
/** A caller's access to a node. A container can only be traversed. */
export type Access = Level | 'denied' | 'container';

export interface AclEntry {
  /** `user:{id}`, `user:*` or `group:{id}`. */
  principal: string;
  level: Level;
}
export interface Acl {
  /** A restricted node inherits nothing from its parent. */
  restricted: boolean;
  entries: AclEntry[];
}

const RANKS: Record<Level, number> = { read: 1, write: 2, manage: 3 };
const USERS = 'halvet://user';
const EVERYONE: AclEntry[] = [{ principal: 'user:*', level: 'manage' }];

/** Access below the shared resources comes from ACLs; elsewhere it depends only on the location. */
export class AccessRights {
  constructor(
    readonly groups: Record<string, string[]>,
    readonly lists: Map<string, Acl> = new Map(),
  ) {}

  of(address: string, user: string): Access {
    if (isWithin(address, RESOURCES)) return this.#ofResource(address, user);
    if (isWithin(address, homeOf(user)) || isWithin(address, 'halvet://agent')) return 'manage';
    if (address === ROOT || address === USERS) return 'container';
    // Other users' homes are denied; the remaining system content is read-only.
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

  /** Drops a removed node's ACLs, so that a new node at the same URI doesn't inherit them. */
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
