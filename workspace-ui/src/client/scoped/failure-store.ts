import { type Observable, ValueStore } from '@ui-base/state/value-store';

/** A failed request as the user is told of it. */
export interface RequestFailure {
  id: number;
  error: unknown;
  request: { method: string; path: string };
  /** Whoever gives up the request also takes back what was said of it. */
  signal?: AbortSignal;
}

export interface FailureStore extends Observable<readonly RequestFailure[]> {
  publish(failure: Omit<RequestFailure, 'id'>): void;
  dismiss(id: number): void;
  dismissError(error: unknown): void;
  /** Whether the user, or the host, has been told of this error or of a cause of it. */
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

/** The error and its causes, each once. */
export function causeChain(error: unknown): object[] {
  const chain = new Set<object>();
  for (let next = error; isObject(next) && !chain.has(next); ) {
    chain.add(next);
    next = next instanceof Error ? next.cause : undefined;
  }
  return [...chain];
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;
