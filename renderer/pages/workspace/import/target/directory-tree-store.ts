import { canonicalHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import { ValueStore } from '@ui-base/state/value-store';
import { messageOf } from '../flow/message-of';

export interface DirectoryTreeEntry {
  /** The canonical URI. */
  path: string;
  name: string;
}

export interface DirectoryChildren {
  children: DirectoryTreeEntry[];
  /** The listing was cut off, so there may be more subdirectories. */
  partial?: boolean;
}

export interface DirectoryNode extends DirectoryChildren {
  expanded?: boolean;
  loaded?: boolean;
  loading?: boolean;
  error?: string;
}

export interface DirectoryTreeState {
  nodes: Readonly<Record<string, DirectoryNode>>;
  selectedUri: string;
}

export interface DirectoryTreeOptions {
  resourceRootUris: readonly string[];
  initialUri: string;
  /** Shown for a failure without a message. */
  loadError: string;
  loadChildren(uri: string): Promise<DirectoryChildren>;
}

const UNKNOWN: DirectoryNode = { children: [] };

export const nodeOf = (state: DirectoryTreeState, uri: string): DirectoryNode => state.nodes[uri] ?? UNKNOWN;

/** The state of one showing of a directory tree. All URIs in it are canonical. */
export class DirectoryTreeStore extends ValueStore<DirectoryTreeState> {
  readonly #options: DirectoryTreeOptions;
  readonly #initialPath: string[];

  constructor(options: DirectoryTreeOptions) {
    const selectedUri = canonicalHalvetUri(options.initialUri);
    const path = options.resourceRootUris.flatMap((root) => directoryTreeAncestorUris(root, selectedUri));
    super({
      selectedUri,
      nodes: Object.fromEntries(path.map((uri) => [uri, { children: [], expanded: true }])),
    });
    this.#options = options;
    this.#initialPath = path;
  }

  /** Loads the roots and the directories down to the initial one, one after another. */
  async loadInitialPath(signal: AbortSignal): Promise<void> {
    for (const uri of this.#initialPath) {
      if (!signal.aborted) await this.#load(uri);
    }
  }

  select(uri: string): void {
    this.set({ ...this.getSnapshot(), selectedUri: uri });
  }

  /** Opens a directory and loads it if needed, which also retries a failed load. */
  open(uri: string): void {
    this.#update(uri, { expanded: true });
    void this.#load(uri);
  }

  toggle(uri: string, { preserveSelection = false } = {}): void {
    if (!preserveSelection && !this.#options.resourceRootUris.includes(uri)) this.select(uri);
    if (this.#node(uri).expanded) this.#update(uri, { expanded: false });
    else this.open(uri);
  }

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

  async #load(uri: string): Promise<void> {
    const { loaded, loading } = this.#node(uri);
    if (loaded || loading) return;
    this.#update(uri, { loading: true, error: undefined });
    try {
      const { children, partial } = await this.#options.loadChildren(uri);
      // The server may not list a directory yet that was created during the request.
      const unlisted = this.#node(uri).children.filter(
        (known) => !children.some(({ path }) => path === known.path),
      );
      this.#update(uri, { children: [...children, ...unlisted], partial, loaded: true, loading: false });
    } catch (error) {
      this.#update(uri, {
        loaded: false,
        loading: false,
        error: messageOf(error) || this.#options.loadError,
      });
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
  const between = uri.startsWith(`${root}/`)
    ? uri
        .slice(root.length + 1)
        .split('/')
        .slice(0, -1)
    : [];
  return [root, ...between.map((_, index) => [root, ...between.slice(0, index + 1)].join('/'))];
}
