import { isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import type { DraftStore, KeptDraft } from '@workspace-ui/context/draft-store';

/** Whose texts a draft is for. The server's address isn't part of it, because it may change. */
interface DraftScope {
  profileId: string;
  libraryId: string;
  spaceId: string;
  userId: string;
}

type DraftKey = [...scope: string[], address: string];

interface Change {
  key: DraftKey;
  /** Missing when the draft is to be deleted. */
  draft?: KeptDraft;
}

interface Tables {
  drafts: IDBObjectStore;
  /** The parts of a draft that stay the same. Later writes leave them out. */
  bases: IDBObjectStore;
}

const DATABASE = 'quorindale-drafts';
const WRITE_DELAY_MS = 250;

/** The drafts of all connections, in the page's IndexedDB. */
class DraftArchive {
  readonly #unwritten = new Map<string, Change>();
  readonly #writtenBases = new Map<string, unknown>();
  #opening?: Promise<IDBDatabase>;
  #timer?: ReturnType<typeof setTimeout>;
  #writing: Promise<void> = Promise.resolve();
  #isFailing = false;

  /** Whether a draft exists only in the page, because the last write failed, say on a full disk. */
  get hasUnstored(): boolean {
    return this.#isFailing && this.#unwritten.size > 0;
  }

  storeFor({ profileId, libraryId, spaceId, userId }: DraftScope): DraftStore {
    const keyOf = (address: string): DraftKey => [profileId, libraryId, spaceId, userId, address];
    const list = (prefix: string) => this.#list(keyOf(prefix), keyOf(`${prefix}\uFFFF`));
    return {
      list,
      move: async (from, to) => {
        for (const address of await list(from)) {
          if (!isSameOrDescendant(address, from)) continue;
          const [oldKey, newKey] = [keyOf(address), keyOf(to + address.slice(from.length))];
          const replaced = await this.#read(newKey);
          const draft = await this.#read(oldKey);
          // An open editor may still write to a newer draft at the new address.
          if (!draft || (replaced && replaced.time > draft.time)) continue;
          this.#change({ key: newKey, draft });
          // The replaced draft of a deleted file stays listed, under the address that is free now.
          this.#change({ key: oldKey, draft: replaced });
        }
      },
      read: (address) => this.#read(keyOf(address)),
      write: (address, value, base) =>
        this.#change({ key: keyOf(address), draft: { value, base, time: Date.now() } }),
      remove: (address) => this.#change({ key: keyOf(address) }),
    };
  }

  /** Returns how many drafts a connection has. */
  async count(profileId: string): Promise<number> {
    await this.flush();
    return this.#ask(({ drafts }) => settled(drafts.count(draftsOf(profileId)))).catch(() => 0);
  }

  async removeAll(profileId: string): Promise<void> {
    for (const [id, { key }] of this.#unwritten) if (key[0] === profileId) this.#unwritten.delete(id);
    await this.#write(({ drafts, bases }) => {
      drafts.delete(draftsOf(profileId));
      bases.delete(draftsOf(profileId));
    }).catch(report);
  }

  /** Writes at once what is waiting. */
  readonly flush = (): Promise<void> => {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const changes = [...this.#unwritten];
    if (!changes.length) return this.#writing;
    this.#writing = this.#write((tables) => {
      for (const [id, change] of changes) this.#put(tables, id, change);
    }).then(
      () => {
        this.#isFailing = false;
        for (const [id, change] of changes)
          if (this.#unwritten.get(id) === change) this.#unwritten.delete(id);
      },
      (error) => {
        this.#isFailing = true;
        report(error);
      },
    );
    return this.#writing;
  };

  #put({ drafts, bases }: Tables, id: string, { key, draft }: Change): void {
    if (!draft) {
      drafts.delete(key);
      bases.delete(key);
      this.#writtenBases.delete(id);
      return;
    }
    const { base, ...rest } = draft;
    drafts.put(rest, key);
    if (base === this.#writtenBases.get(id)) return;
    bases.put(base, key);
    this.#writtenBases.set(id, base);
  }

  async #read(key: DraftKey): Promise<KeptDraft | undefined> {
    const change = this.#unwritten.get(JSON.stringify(key));
    if (change) return change.draft;
    return this.#ask(async ({ drafts, bases }) => {
      const [draft, base] = await Promise.all([settled(drafts.get(key)), settled(bases.get(key))]);
      return draft && { ...draft, base };
    }).catch(() => undefined);
  }

  async #list(first: DraftKey, last: DraftKey): Promise<string[]> {
    await this.flush();
    const keys = await this.#ask(({ drafts }) =>
      settled(drafts.getAllKeys(IDBKeyRange.bound(first, last))),
    ).catch(() => []);
    return keys.map((key) => (key as DraftKey).at(-1)!);
  }

  #change(change: Change): void {
    this.#unwritten.set(JSON.stringify(change.key), change);
    // A long text takes a while to write, so wait for the write before.
    this.#timer ??= setTimeout(() => this.#writing.then(this.flush), WRITE_DELAY_MS);
  }

  async #write(work: (tables: Tables) => void): Promise<void> {
    const transaction = (await this.#open()).transaction(['drafts', 'bases'], 'readwrite');
    work(tablesOf(transaction));
    // Don't wait for the page to become idle: it may be closing.
    transaction.commit();
    await new Promise((resolve, reject) => {
      transaction.oncomplete = resolve;
      transaction.onabort = () => {
        this.#writtenBases.clear();
        reject(transaction.error);
      };
    });
  }

  async #ask<T>(question: (tables: Tables) => Promise<T>): Promise<T> {
    return question(tablesOf((await this.#open()).transaction(['drafts', 'bases'])));
  }

  #open(): Promise<IDBDatabase> {
    // Reopen it with the next draft after a failure. The browser closes a database that it can't write.
    const forget = () => {
      this.#opening = undefined;
    };
    this.#opening ??= openDatabase(forget);
    this.#opening.catch(forget);
    return this.#opening;
  }
}

/** Shared by the window's pages. */
export const draftArchive = new DraftArchive();

/** An array sorts after every string, so this range ends with the connection's last key. */
const draftsOf = (profileId: string) => IDBKeyRange.bound([profileId], [profileId, []]);

const tablesOf = (transaction: IDBTransaction): Tables => ({
  drafts: transaction.objectStore('drafts'),
  bases: transaction.objectStore('bases'),
});

async function openDatabase(onClose: () => void): Promise<IDBDatabase> {
  const opening = indexedDB.open(DATABASE, 1);
  opening.onupgradeneeded = () => {
    opening.result.createObjectStore('drafts');
    opening.result.createObjectStore('bases');
  };
  const database = await settled(opening);
  database.onclose = onClose;
  return database;
}

function settled<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

/** The text is still on screen, so typing goes on without a message. */
const report = (error: unknown) => console.warn('Drafts could not be stored', error);
