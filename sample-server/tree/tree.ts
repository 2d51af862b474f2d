import { createHash } from 'node:crypto';
import { decodePart } from '../http/decode-part';
import { invalid, missing, taken } from '../http/refusal';
import { addressOf, childOf, homeOf, isWithin, nameOf, namesOf, parentOf, ROOT } from './address';
import { History, type HistoryData } from './history';

interface NodeBase {
  name: string;
  createdAt: number;
  changedAt: number;
  tags: string[];
  /** Metadata that other parts of the server store on the node. */
  notes: NodeNotes;
}
export interface FileNode extends NodeBase {
  content: Uint8Array;
}
export interface DirectoryNode extends NodeBase {
  children: Map<string, TreeNode>;
}
export type TreeNode = FileNode | DirectoryNode;

interface NodeNotes {
  abstract?: string;
  /** For an experience: the trajectories of the tasks that used it. */
  injections?: { uri: string; outcome: string; at: string; description: string }[];
  recallCount?: number;
  /** Sessions only. */
  session?: Record<string, unknown>;
}

export interface TreeData {
  root: DirectoryNode;
  history: HistoryData;
}

export interface WriteOptions {
  message?: string;
  author?: string;
  at?: number;
  /** Files that only the server writes, such as the live messages of a session, have no versions. */
  versioned?: boolean;
}

export const isDirectory = (node: TreeNode): node is DirectoryNode => 'children' in node;

/** Stores all nodes by canonical URI. It doesn't check access rights. */
export class Tree {
  readonly history: History;
  #sorted = new WeakMap<DirectoryNode, TreeNode[]>();
  #lastChange = 0;

  constructor(
    readonly data: TreeData = { root: newDirectory('', Date.now()), history: { versions: new Map() } },
  ) {
    this.history = new History(data.history);
  }

  /**
   * Resolves a client's URI to its canonical form. It expands `~`, looks up node ids, and accepts plain or
   * percent-encoded names.
   */
  locate(sent: string, user: string): string {
    if (/^[0-9a-f]{32}$/i.test(sent)) return this.#addressOfId(sent.toLowerCase());
    const path = /^halvet:\/\/(.*)$/is.exec(sent)?.[1];
    if (path === undefined) throw invalid(`Not a halvet:// address: ${sent}`);
    const names = path.split('/').filter((name) => name !== '');
    if (names[0] === '~') names.splice(0, 1, ...namesOf(homeOf(user)));
    let node: TreeNode | undefined = this.data.root;
    return addressOf(
      names.map((name) => {
        // A decoded "/" would become a separator.
        const decoded = decodePart(name.replace(/%2f/gi, '%252F'));
        if (decoded === '.' || decoded === '..') throw invalid(`Not a name: ${name}`);
        const children: Map<string, TreeNode> | undefined =
          node && isDirectory(node) ? node.children : undefined;
        const found: string = children?.has(name) ? name : decoded;
        node = children?.get(found);
        return found;
      }),
    );
  }

  find(address: string): TreeNode | undefined {
    let node: TreeNode | undefined = this.data.root;
    for (const name of namesOf(address)) {
      node = node && isDirectory(node) ? node.children.get(name) : undefined;
    }
    return node;
  }

  node(address: string): TreeNode {
    const node = this.find(address);
    if (!node) throw missing(address);
    return node;
  }

  file(address: string): FileNode {
    const node = this.node(address);
    if (isDirectory(node)) throw invalid(`${address} is a directory`);
    return node;
  }

  text(address: string): string {
    return Buffer.from(this.file(address).content).toString('utf8');
  }

  /** Returns the children sorted by name, directories first. */
  children(address: string): TreeNode[] {
    const directory = this.node(address);
    if (!isDirectory(directory)) return [];
    let sorted = this.#sorted.get(directory);
    if (!sorted) {
      sorted = [...directory.children.values()].sort(byKindAndName);
      this.#sorted.set(directory, sorted);
    }
    return sorted;
  }

  *walk(address: string, levels = Number.POSITIVE_INFINITY): Generator<{ address: string; node: TreeNode }> {
    for (const node of this.children(address)) {
      const below = childOf(address, node.name);
      yield { address: below, node };
      if (levels > 1 && isDirectory(node)) yield* this.walk(below, levels - 1);
    }
  }

  makeDirectory(address: string, at?: number): DirectoryNode {
    const found = this.find(address);
    if (found) {
      if (isDirectory(found)) return found;
      throw taken(address);
    }
    const directory = newDirectory(nameOf(address), this.#timeOfChange(at));
    this.#attach(parentOf(address), directory);
    return directory;
  }

  write(address: string, content: string | Uint8Array, options: WriteOptions = {}): FileNode {
    const { message = `write ${address}`, author = 'quorindale', versioned = true } = options;
    const found = this.find(address);
    if (address === ROOT || (found && isDirectory(found))) throw taken(address);
    const at = this.#timeOfChange(options.at);
    const bytes = typeof content === 'string' ? Buffer.from(content) : content;
    const node: FileNode = found ?? { ...newNode(nameOf(address), at), content: bytes };
    if (found) Object.assign(found, { content: bytes, changedAt: at });
    else this.#attach(parentOf(address), node);
    if (versioned) {
      this.history.add(address, { commit: this.history.commit(message, author, at), content: node.content });
    }
    return node;
  }

  remove(
    address: string,
    { message = `delete ${address}`, author = 'quorindale', at }: WriteOptions = {},
  ): void {
    const node = this.node(address);
    if (address === ROOT) throw invalid('The root stays');
    const removed = [{ address, node }, ...this.walk(address)].filter(
      (each) => this.history.latest(each.address)?.content !== undefined,
    );
    const changedAt = this.#timeOfChange(at);
    const commit = removed.length > 0 ? this.history.commit(message, author, changedAt) : undefined;
    for (const each of removed) this.history.add(each.address, { commit: commit! });
    const parent = this.node(parentOf(address)) as DirectoryNode;
    parent.children.delete(node.name);
    parent.changedAt = changedAt;
    this.#sorted.delete(parent);
  }

  copy(from: string, to: string, author: string): void {
    if (isWithin(to, from)) throw invalid(`${to} lies within ${from}`);
    if (this.find(to)) throw taken(to);
    const source = this.node(from);
    const copies = [{ address: from, node: source }, ...this.walk(from)];
    for (const { address, node } of copies) {
      const target = to + address.slice(from.length);
      const copy = isDirectory(node)
        ? this.makeDirectory(target)
        : this.write(target, node.content, { author, message: `copy ${address} to ${target}` });
      Object.assign(copy, { tags: [...node.tags], notes: structuredClone(node.notes) });
    }
  }

  move(from: string, to: string, author: string): void {
    this.copy(from, to, author);
    this.remove(from, { author, message: `move ${from} to ${to}` });
  }

  #attach(parent: string, node: TreeNode): void {
    const directory = this.makeDirectory(parent, node.changedAt);
    directory.children.set(node.name, node);
    this.#sorted.delete(directory);
    directory.changedAt = Math.max(directory.changedAt, node.changedAt);
  }

  /** Clients distinguish versions by time, so every change gets a unique one. */
  #timeOfChange(given?: number): number {
    if (given !== undefined) return given;
    this.#lastChange = Math.max(Date.now(), this.#lastChange + 1);
    return this.#lastChange;
  }

  #addressOfId(id: string): string {
    for (const { address } of this.walk(ROOT)) if (nodeId(address) === id) return address;
    throw missing(`Node ${id}`);
  }
}

export function nodeId(address: string): string {
  return createHash('md5').update(address).digest('hex');
}

function newDirectory(name: string, at: number): DirectoryNode {
  return { ...newNode(name, at), children: new Map() };
}

function newNode(name: string, at: number): NodeBase {
  return { name, createdAt: at, changedAt: at, tags: [], notes: {} };
}

function byKindAndName(a: TreeNode, b: TreeNode): number {
  return Number(isDirectory(b)) - Number(isDirectory(a)) || (a.name < b.name ? -1 : 1);
}
