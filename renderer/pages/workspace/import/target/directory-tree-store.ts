import { isBelow } from '@shared/slash-paths';
import { canonicalHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import { ValueStore } from '@ui-base/state/value-store';
import { messageOf } from '../flow/message-of';

export interface DirectoryTreeEntry {
  /** The canonical URI. */
  path: string;
  name: string;
}

interface DirectoryNode {
  children: DirectoryTreeEntry[];
  expanded?: boolean;
  loaded?: boolean;
  loading?: boolean;
  error?: string;
}

export interface DirectoryTreeState {
  nodes: Readonly<Record<string, DirectoryNode>>;
  selectedUri: string;
}

/** One period in which the tree is visible. Responses that arrive after `signal` has aborted are dropped. */
export interface DirectoryShowing {
  resourceRootUris: readonly string[];
  initialUri: string;
  signal: AbortSignal;
  /** Shown for a failure without a message. */
  loadError: string;
  /** Yields the subdirectories page by page. */
  loadChildren(uri: string, signal: AbortSignal): AsyncIterable<DirectoryTreeEntry[]>;
}

const UNKNOWN: DirectoryNode = { children: [] };

export const nodeOf = (state: DirectoryTreeState, uri: string): DirectoryNode => state.nodes[uri] ?? UNKNOWN;

/** The state of a directory tree. All URIs in it are canonical. */
export class DirectoryTreeStore extends ValueStore<DirectoryTreeState> {
  #showing?: DirectoryShowing;

  constructor() {
    super({ nodes: {}, selectedUri: '' });
  }

  /** Starts afresh, then loads the roots and the directories down to the initial one, one after another. */
  async show(showing: DirectoryShowing): Promise<void> {
    this.#showing = showing;
    const selectedUri = canonicalHalvetUri(showing.initialUri);
    const path = showing.resourceRootUris.flatMap((root) => directoryTreeAncestorUris(root, selectedUri));
    const nodes = Object.fromEntries(path.map((uri) => [uri, { children: [], expanded: true }]));
    this.set({ selectedUri, nodes });
    for (const uri of path) await this.#load(uri, showing);
  }

  readonly select = (uri: string): void => {
    this.set({ ...this.getSnapshot(), selectedUri: canonicalHalvetUri(uri) });
  };

  /** Opening a directory loads it if needed, so passing `isOpen` false also retries a failed load. */
  readonly toggle = (uri: string, isOpen: boolean, { preserveSelection = false } = {}): void => {
    if (!this.#showing) return;
    if (!preserveSelection && !this.#showing.resourceRootUris.includes(uri)) this.select(uri);
    this.#update(uri, { expanded: !isOpen });
    if (!isOpen) void this.#load(uri, this.#showing);
  };

  /** Lists a newly created directory first under its parent and selects it. */
  addCreated(parentUri: string, entry: DirectoryTreeEntry): void {
    const { children } = this.#node(parentUri);
    this.#update(parentUri, {
      children: children.some(({ path }) => path === entry.path) ? children : [entry, ...children],
      expanded: true,
      loaded: true,
      loading: false,
      error: undefined,
    });
    this.select(entry.path);
  }

  async #load(uri: string, { signal, loadChildren, loadError }: DirectoryShowing): Promise<void> {
    const { loaded, loading } = this.#node(uri);
    if (signal.aborted || loaded || loading) return;
    this.#update(uri, { loading: true, error: undefined });
    try {
      const listed = new Map<string, DirectoryTreeEntry>();
      for await (const page of loadChildren(uri, signal)) {
        if (signal.aborted) return;
        for (const entry of page) listed.set(entry.path, entry);
        // The server may not list a directory yet that was created during the request.
        const unlisted = this.#node(uri).children.filter(({ path }) => !listed.has(path));
        this.#update(uri, { children: [...listed.values(), ...unlisted] });
      }
      if (!signal.aborted) this.#update(uri, { loaded: true, loading: false });
    } catch (error) {
      if (signal.aborted) return;
      this.#update(uri, { loaded: false, loading: false, error: messageOf(error) || loadError });
    }
  }

  #node(uri: string): DirectoryNode {
    return nodeOf(this.getSnapshot(), uri);
  }

  #update(uri: string, changes: Partial<DirectoryNode>): void {
    const state = this.getSnapshot();
    this.set({ ...state, nodes: { ...state.nodes, [uri]: { ...this.#node(uri), ...changes } } });
  }
}

/** Returns the root, and the directories between it and `uri` if that lies below the root. */
function directoryTreeAncestorUris(root: string, uri: string): string[] {
  const between = isBelow(uri, root)
    ? uri
        .slice(root.length + 1)
        .split('/')
        .slice(0, -1)
    : [];
  return [root, ...between.map((_, index) => [root, ...between.slice(0, index + 1)].join('/'))];
}
