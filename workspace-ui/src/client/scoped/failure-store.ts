import { type Observable, ValueStore } from '@ui-base/state/value-store';

/** A failed request, as shown to the user. */
export interface RequestFailure {
  id: number;
  error: unknown;
  request: { method: string; path: string };
  /** Aborting this signal also removes the failure's notice. */
  signal?: AbortSignal;
}

export interface FailureStore extends Observable<readonly RequestFailure[]> {
  publish(failure: Omit<RequestFailure, 'id'>): void;
  dismiss(id: number): void;
  dismissError(error: unknown): void;
  /** Whether this error, or one of its causes, has been reported to the user or the host. */
  wasReported(error: unknown): boolean;
  readonly reported: WeakSet<object>;
}

export function createFailureStore(reported = new WeakSet<object>()): FailureStore {
  const failures = new ValueStore<readonly RequestFailure[]>([]);
  let lastId = 0;

  const keep = (isKept: (failure: RequestFailure) => boolean) => {
    const current = failures.getSnapshot();
    const kept = current.filter(isKept);
    if (kept.length < current.length) failures.set(kept);
  };

  return {
    reported,
    subscribe: failures.subscribe,
    getSnapshot: failures.getSnapshot,
    publish(failure) {
      if (isObject(failure.error)) reported.add(failure.error);
      failures.set([...failures.getSnapshot(), { ...failure, id: ++lastId }]);
    },
    dismiss: (id) => keep((failure) => failure.id !== id),
    dismissError: (error) => keep((failure) => failure.error !== error),
    wasReported: (error) => causeChain(error).some((cause) => reported.has(cause)),
  };
}

/** Returns the error and its causes, each once. */
export function causeChain(error: unknown): object[] {
  const chain = new Set<object>();
  for (let next = error; isObject(next) && !chain.has(next); ) {
    chain.add(next);
    next = next instanceof Error ? next.cause : undefined;
  }
  return [...chain];
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;
