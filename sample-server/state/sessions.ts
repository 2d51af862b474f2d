import { randomUUID } from 'node:crypto';
import { isRecord, parseJson } from '@shared/untyped-input';
import { invalid, missing, taken } from '../http/refusal';
import { childOf, homeOf, nameOf } from '../tree/address';
import { isDirectory, type Tree } from '../tree/tree';
import { extractMemories } from './memory-extraction';
import type { StoredMessage } from './stored-message';
import type { Task, Tasks } from './tasks';

export interface Session {
  session_id: string;
  uri: string;
  commit_count: number;
  message_count: number;
  updated_at: string;
  [setting: string]: unknown;
}

export type CommitAnswer =
  | { status: 'accepted'; task_id: string; archive_uri: string; memory_diff_uri: string }
  | { status: 'skipped'; reason: 'no_messages' };

const MESSAGES = 'messages.jsonl';

/** Manages sessions, each of which is stored as a directory in the tree. */
export class Sessions {
  constructor(
    readonly tree: Tree,
    readonly tasks: Tasks,
  ) {}

  list(user: string): Session[] {
    const directory = sessionsOf(user);
    if (!this.tree.find(directory)) return [];
    return this.tree
      .children(directory)
      .filter(isDirectory)
      .sort((a, b) => b.changedAt - a.changedAt)
      .map(({ name }) => this.get(name, user));
  }

  get(id: string, user: string): Session {
    const uri = childOf(sessionsOf(user), id);
    const node = this.tree.find(uri);
    if (!node) throw missing(`Session ${id}`);
    return {
      ...node.notes.session,
      session_id: id,
      uri,
      commit_count: this.#archives(uri).length,
      message_count: this.#messageLines(uri).length,
      updated_at: new Date(node.changedAt).toISOString(),
    };
  }

  create(user: string, id: string = randomUUID(), settings: Record<string, unknown> = {}): Session {
    if (id.includes('/')) throw invalid('A session id has no "/"');
    const uri = childOf(sessionsOf(user), id);
    if (this.tree.find(uri)) throw taken(`Session ${id}`);
    this.tree.makeDirectory(uri).notes.session = settings;
    return this.get(id, user);
  }

  configure(id: string, user: string, settings: Record<string, unknown>): Session {
    const { uri } = this.get(id, user);
    const { notes } = this.tree.node(uri);
    notes.session = { ...notes.session, ...settings };
    return this.get(id, user);
  }

  remove(id: string, user: string): void {
    this.tree.remove(this.get(id, user).uri, { author: user });
  }

  messages(directory: string): StoredMessage[] {
    return this.#messageLines(directory).flatMap(parseMessage);
  }

  post(id: string, user: string, messages: Record<string, unknown>[]): Session {
    const { uri } = this.get(id, user);
    const lines = messages.map((message) =>
      JSON.stringify({ created_at: new Date().toISOString(), ...message, id: randomUUID() }),
    );
    this.#writeLines(uri, [...this.#messageLines(uri), ...lines]);
    return this.get(id, user);
  }

  /** Moves the messages into an archive immediately, and extracts memories in a background task. */
  commit(id: string, user: string, keepRecent = 0): CommitAnswer {
    const { uri, commit_count } = this.get(id, user);
    const lines = this.#messageLines(uri);
    const archived = keepRecent > 0 ? lines.slice(0, -keepRecent) : lines;
    if (archived.length === 0) return { status: 'skipped', reason: 'no_messages' };

    const name = `archive_${String(commit_count + 1).padStart(3, '0')}`;
    const archive_uri = childOf(childOf(uri, 'history'), name);
    const memory_diff_uri = childOf(archive_uri, 'memory_diff.json');
    this.#writeLines(archive_uri, archived);
    this.#writeLines(uri, lines.slice(archived.length));
    const { task_id } = this.tasks.start({
      owner: user,
      type: 'session_commit',
      resource: id,
      meta: { archive_uri },
      work: () => {
        const operations = extractMemories(this.tree, homeOf(user), archived.flatMap(parseMessage));
        const diff = { archive_uri, extracted_at: new Date().toISOString(), operations };
        this.tree.write(memory_diff_uri, JSON.stringify(diff, null, 2), { versioned: false });
        return { archive_uri, memory_diff_uri };
      },
    });
    return { status: 'accepted', task_id, archive_uri, memory_diff_uri };
  }

  /** Returns the extraction status of one archive. */
  archive(
    id: string,
    user: string,
    name: string,
  ): { archive_id: string; uri: string; status: Task['status'] } {
    const uri = this.#archives(this.get(id, user).uri).find((each) => nameOf(each) === name);
    if (!uri) throw missing(`${name} of session ${id}`);
    const task = this.tasks.of(user).find(({ meta }) => meta?.archive_uri === uri);
    return { archive_id: name, uri, status: task?.status ?? 'completed' };
  }

  #messageLines(directory: string): string[] {
    const file = childOf(directory, MESSAGES);
    return this.tree.find(file) ? this.tree.text(file).split('\n').filter(Boolean) : [];
  }

  #archives(session: string): string[] {
    const history = childOf(session, 'history');
    return this.tree.find(history)
      ? this.tree.children(history).map(({ name }) => childOf(history, name))
      : [];
  }

  #writeLines(directory: string, lines: string[]): void {
    const text = lines.map((line) => `${line}\n`).join('');
    const { changedAt } = this.tree.write(childOf(directory, MESSAGES), text, { versioned: false });
    this.tree.node(directory).changedAt = changedAt;
  }
}

/** Users can write to the file, and may damage a line. */
function parseMessage(line: string): StoredMessage[] {
  const message = parseJson(line);
  return isRecord(message) ? [message as unknown as StoredMessage] : [];
}

function sessionsOf(user: string): string {
  return childOf(homeOf(user), 'sessions');
}
