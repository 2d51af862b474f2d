/** Runs `check` only while the lock is still held, and returns false otherwise. */
export type LockGuard = (check: () => boolean) => Promise<boolean>;

interface Lease {
  owner: string;
  expiresAt: number;
}

const STORE = 'leases';
const LEASE_MS = 300_000;
const RETRY_MS = 250;

/** A lock between windows for web views without a lock manager. A closed window's lease runs out by itself. */
export async function withLeaseLock<T>(
  name: string,
  signal: AbortSignal,
  task: (guard: LockGuard) => Promise<T>,
): Promise<T> {
  const database = await openDatabase();
  const owner = crypto.randomUUID();
  const acquire = () =>
    withLease(database, name, (lease, store) => {
      // Only another owner's unexpired lease blocks. The holder passes this test too, so the same
      // call both takes the lease and renews it.
      if (lease && lease.owner !== owner && lease.expiresAt > Date.now()) return false;
      store.put({ owner, expiresAt: Date.now() + LEASE_MS }, name);
      return true;
    });
  let renewal: ReturnType<typeof setInterval> | undefined;
  try {
    signal.throwIfAborted();
    while (!(await acquire())) {
      const wait = AbortSignal.any([signal, AbortSignal.timeout(RETRY_MS)]);
      // The combined signal aborts after 250 ms or when the caller aborts, and the line after the
      // wait tells the two apart. An aborted signal fires no further event, so listening to one
      // would hang.
      if (!wait.aborted) await new Promise((resolve) => wait.addEventListener('abort', resolve));
      signal.throwIfAborted();
    }
    signal.throwIfAborted();
    // A renewal every 60 seconds leaves room for a few failed ones within the 300 second lease.
    renewal = setInterval(() => acquire().catch(() => {}), LEASE_MS / 5);
    // The check runs inside the read-write transaction, so no other window can take the lease
    // between the ownership test and what the check writes.
    return await task((check) =>
      withLease(database, name, (lease) => lease?.owner === owner && lease.expiresAt > Date.now() && check()),
    );
  } finally {
    clearInterval(renewal);
    // The lease may have run out and passed to another window, so it is deleted only if it still
    // has this owner.
    await withLease(database, name, (lease, store) => lease?.owner === owner && store.delete(name)).catch(
      () => {},
    );
    database.close();
  }
}

function openDatabase(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open('quorindale-memory-commit', 1);
    request.onupgradeneeded = () => request.result.createObjectStore(STORE);
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('Could not open the memory commit lock'));
  });
}

/** Reads the lease and acts on it in one transaction. */
function withLease<T>(
  database: IDBDatabase,
  name: string,
  act: (lease: Lease | undefined, store: IDBObjectStore) => T,
): Promise<T> {
  return new Promise((resolve, reject) => {
    const transaction = database.transaction(STORE, 'readwrite');
    const store = transaction.objectStore(STORE);
    const request = store.get(name);
    request.onsuccess = () => {
      const result = act(request.result, store);
      // Waits for the transaction to complete, because a write can still be rolled back after the
      // read has succeeded. If `act` throws, the transaction aborts and the promise rejects.
      transaction.oncomplete = () => resolve(result);
    };
    transaction.onabort = () =>
      reject(transaction.error ?? new Error('The memory commit lock transaction was aborted'));
  });
}
