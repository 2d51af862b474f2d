import { isText } from '../http/content-type';
import { forbidden, invalid } from '../http/refusal';
import type { Access, AccessRights } from './access';
import { childOf } from './address';
import { splitLines } from './lines';
import { hasOpenConflict, keepServerParts } from './server-parts';
import { isDirectory, nodeId, type Tree, type TreeNode } from './tree';

/** A node as listings show it. */
export interface Entry {
  id: string;
  uri: string;
  name: string;
  isDir: boolean;
  rel_path?: string;
  size?: number;
  modTime: string;
  updated_at: string;
  access: Access;
  tags?: string[];
  abstract?: string;
  isUpdated?: boolean;
  injectionCount?: number;
  recallCount?: number;
}

export interface EntryOptions {
  tags?: boolean;
  /** The maximum length of the abstract. If omitted, no abstract is included. */
  abstractLimit?: number;
}

const ABSTRACT_FILE = '.abstract.md';
const OVERVIEW_FILE = '.overview.md';
const RECENT_MS = 3 * 24 * 3600_000;

/** The tree as one user sees it, with that user's URIs and access rights. */
export class UserFiles {
  constructor(
    readonly tree: Tree,
    readonly rights: AccessRights,
    readonly user: string,
  ) {}

  locate(uri: string): string {
    return this.tree.locate(uri, this.user);
  }

  allow(need: 'read' | 'write', address: string): void {
    const access = this.rights.of(address, this.user);
    const refused = need === 'read' ? ['denied'] : ['denied', 'container', 'read'];
    if (refused.includes(access)) throw forbidden(`No ${need} access to ${address}`);
  }

  entry(address: string, { tags, abstractLimit }: EntryOptions = {}): Entry {
    const node = this.tree.node(address);
    const access = this.rights.of(address, this.user);
    const changed = new Date(node.changedAt).toISOString();
    const { injections, recallCount } = node.notes;
    return {
      id: nodeId(address),
      uri: address,
      name: node.name,
      isDir: isDirectory(node),
      size: isDirectory(node) ? undefined : node.content.length,
      modTime: changed,
      updated_at: changed,
      access,
      tags: tags ? tagsOf(node) : undefined,
      abstract:
        abstractLimit && access !== 'denied' ? this.abstract(address).slice(0, abstractLimit) : undefined,
      ...(injections && {
        isUpdated: Date.now() - node.changedAt < RECENT_MS,
        injectionCount: injections.length,
        recallCount,
      }),
    };
  }

  /** Walks a directory. A denied subdirectory is listed but not entered. */
  *below(directory: string, levels: number, hidden = false): Generator<string> {
    this.allow('read', directory);
    for (const { name } of this.tree.children(directory)) {
      if (name.startsWith('.') && !hidden) continue;
      const address = childOf(directory, name);
      yield address;
      const open = levels > 1 && this.rights.of(address, this.user) !== 'denied';
      if (open) yield* this.below(address, levels - 1, hidden);
    }
  }

  children(directory: string): string[] {
    return [...this.below(directory, 1)];
  }

  /** Yields every node that the user may read at or below a URI. */
  *readable(address: string): Generator<{ address: string; node: TreeNode }> {
    const node = this.tree.find(address);
    if (!node || this.rights.of(address, this.user) === 'denied') return;
    yield { address, node };
    for (const child of this.children(address)) yield* this.readable(child);
  }

  bytes(address: string): Uint8Array {
    this.allow('read', address);
    return this.tree.file(address).content;
  }

  /** Returns a file's text from a given line. A negative limit means all lines. */
  text(address: string, firstLine = 0, limit = -1): string {
    const text = Buffer.from(this.bytes(address)).toString('utf8');
    if (firstLine === 0 && limit < 0) return text;
    return splitLines(text)
      .slice(firstLine, limit < 0 ? undefined : firstLine + limit)
      .join('');
  }

  write(address: string, content: string | Uint8Array, message?: string): void {
    this.allow('write', address);
    this.tree.write(address, content, { author: this.user, message });
  }

  /** Stores an editor's text, restoring the server-owned parts that it lacks. */
  replaceText(address: string, text: string, finish = (complete: string) => complete): void {
    const stored = this.tree.find(address) ? this.text(address) : '';
    this.write(address, finish(keepServerParts(address, stored, text)));
  }

  remove(address: string): void {
    this.allow('write', address);
    this.tree.remove(address, { author: this.user });
    this.rights.forget(address);
  }

  copy(from: string, to: string): void {
    this.allow('read', from);
    this.allow('write', to);
    this.tree.copy(from, to, this.user);
  }

  move(from: string, to: string): void {
    this.allow('write', from);
    this.allow('write', to);
    this.tree.move(from, to, this.user);
  }

  /** Resolves a directory to write into. */
  target(address: string, create = false): string {
    this.allow('write', address);
    if (create) this.tree.makeDirectory(address);
    if (!isDirectory(this.tree.node(address))) throw invalid(`${address} is no directory`);
    return address;
  }

  abstract(address: string): string {
    const node = this.tree.node(address);
    if (isDirectory(node)) return this.#summary(address, ABSTRACT_FILE) ?? '';
    return node.notes.abstract ?? (isText(node.name) ? openingOf(this.tree.text(address)) : '');
  }

  overview(address: string): string {
    return this.#summary(address, OVERVIEW_FILE) ?? '';
  }

  #summary(directory: string, name: string): string | undefined {
    const summary = childOf(directory, name);
    return this.tree.find(summary) && this.tree.text(summary);
  }
}

/** Writes a directory's summaries, which are unversioned files inside it. */
export function writeSummaries(tree: Tree, directory: string, abstract?: string, overview?: string): void {
  const at = tree.node(directory).changedAt;
  const options = { versioned: false, at };
  if (abstract !== undefined) tree.write(childOf(directory, ABSTRACT_FILE), abstract, options);
  if (overview !== undefined) tree.write(childOf(directory, OVERVIEW_FILE), overview, options);
}

export function tagsOf(node: TreeNode): string[] {
  const conflict = !isDirectory(node) && isText(node.name) && hasOpenConflict(node.content);
  return conflict ? [...node.tags, 'has_conflict=true'] : node.tags;
}

export function changedTags(held: string[], given: string[], mode = 'replace'): string[] {
  if (mode === 'clear') return [];
  if (given.length === 0) return held;
  return mode === 'append' ? [...new Set([...held, ...given])] : given;
}

/** Returns the first line of prose, skipping headings, lists, tables and code. */
function openingOf(text: string): string {
  const body = text.replace(/^---\n[\s\S]*?\n---\n/, '');
  return body.split('\n').find((line) => /^(?![#<>|`{[-]|\* |\d+\. )\S/.test(line)) ?? '';
}
