import { expandHomeAlias, isHomeUserPair, trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import {
  ancestorChain,
  canonicalUserUri,
  homeFormOf,
  isSameOrDescendant,
} from '@ui-base/resource-uri/tree-uri';

interface ExpansionEdit {
  uri: string;
  expanded: boolean;
}

/** A tree's open directories, which it reports to its host and restores on the next mount. */
export interface ExpansionSnapshot {
  expandedUris: readonly string[];
  collapsedUris: readonly string[];
  pendingEdits: readonly ExpansionEdit[];
}

interface ExpansionFields {
  expanded: readonly string[];
  /** Closed explicitly. Directories below stay in `expanded`, and show open again with their ancestor. */
  collapsed: readonly string[];
  /** Edits of a user's nodes that must be repeated once the home is known, for the other spelling. */
  pendingEdits: readonly ExpansionEdit[];
  edited: boolean;
  home?: string;
}

/** Which directories of a tree are open. Immutable: every change returns another one. */
export class Expansion {
  readonly fields: ExpansionFields;
  readonly #expandedIds: ReadonlySet<string>;

  constructor(fields: ExpansionFields) {
    this.fields = fields;
    this.#expandedIds = new Set(fields.expanded.map(this.identify));
  }

  /** Saved URIs outside the root are ignored, and the root is always open. */
  static initial(rootUri: string, saved: Partial<ExpansionSnapshot> = {}): Expansion {
    const isBelowRoot = (uri: string) => ancestorChain(rootUri, uri).length > 0;
    const belowRoot = (uris: readonly string[] = []) =>
      [...new Set(uris.map(trimResourceUri))].filter(isBelowRoot);
    return new Expansion({
      expanded: [rootUri, ...belowRoot(saved.expandedUris)],
      collapsed: belowRoot(saved.collapsedUris),
      pendingEdits: saved.pendingEdits?.filter(({ uri }) => isBelowRoot(uri)) ?? [],
      edited: false,
    });
  }

  readonly identify = (uri: string): string => expandHomeAlias(uri, this.fields.home);

  isExpanded(uri: string): boolean {
    return this.#expandedIds.has(this.identify(uri)) && !this.isDeferred(uri) && !this.isBelowCollapsed(uri);
  }

  isBelowCollapsed(uri: string): boolean {
    const id = this.identify(uri);
    return this.fields.collapsed.some((closed) => isSameOrDescendant(id, this.identify(closed)));
  }

  /** True while the home is unknown and the node may have been closed under its other spelling. */
  isDeferred(uri: string): boolean {
    const isReopened = this.fields.pendingEdits.some(
      (edit) => edit.expanded && edit.uri === trimResourceUri(uri),
    );
    return !isReopened && this.mayBeBelowCollapsed(uri);
  }

  mayBeBelowCollapsed(uri: string): boolean {
    const covers = (closed: string) =>
      isHomeUserPair(uri, closed) && isSameOrDescendant(canonicalUserUri(uri), canonicalUserUri(closed));
    return !this.fields.home && this.fields.collapsed.some(covers);
  }

  /** True while the home is unknown and the node may have been opened under its other spelling. */
  mayBeExpanded(uri: string): boolean {
    const isTwin = (open: string) =>
      isHomeUserPair(uri, open) && canonicalUserUri(uri) === canonicalUserUri(open);
    return !this.fields.home && this.fields.expanded.some(isTwin);
  }

  /** Returns the spelling under which the node was opened. */
  expandedFormOf(uri: string): string | undefined {
    return this.fields.expanded.find((open) => this.identify(open) === this.identify(uri));
  }

  edit(edited: string, isOpen: boolean): Expansion {
    const uri = trimResourceUri(edited);
    const { home, expanded, collapsed, pendingEdits } = this.fields;
    const isOther = (other: string) => this.identify(other) !== this.identify(uri);
    const mustWait = !home && homeFormOf(uri) !== undefined;
    return new Expansion({
      home,
      edited: true,
      expanded: [...expanded.filter(isOther), ...(isOpen ? [uri] : [])],
      collapsed: [...collapsed.filter(isOther), ...(isOpen ? [] : [uri])],
      pendingEdits: mustWait
        ? [...pendingEdits.filter((edit) => isOther(edit.uri)), { uri, expanded: isOpen }]
        : pendingEdits,
    });
  }

  /** Opens a directory on the way to the initial path, which is not the user's doing. */
  withOpened(uri: string): Expansion {
    return new Expansion({ ...this.fields, expanded: [...this.fields.expanded, uri] });
  }

  withHome(home: string | undefined): Expansion {
    if (!home || home === this.fields.home) return this;
    const known = new Expansion({ ...this.fields, home, pendingEdits: [] });
    const replayed = this.fields.pendingEdits.reduce(
      (state, edit) => state.edit(edit.uri, edit.expanded),
      known,
    );
    return new Expansion({ ...replayed.fields, edited: this.fields.edited });
  }

  /** Replaces the saved spelling of an open directory by the one that the server lists. */
  restoreListed(uri: string): Expansion {
    const { expanded, collapsed } = this.fields;
    const isSame = (other: string) => this.identify(other) === this.identify(uri);
    if (expanded.includes(uri) || collapsed.some(isSame) || !expanded.some(isSame)) return this;
    return new Expansion({ ...this.fields, expanded: [...expanded.filter((open) => !isSame(open)), uri] });
  }
}
