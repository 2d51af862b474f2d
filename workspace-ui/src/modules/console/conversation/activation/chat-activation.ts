/*
 * Holds the activation state and moves it along by calling the host's adapter. `connect` opens a
 * connection with its own abort signal and usually begins a check; `start` and `retry` do nothing
 * unless the current status fits. All three go through `#run`, which allows one run per connection
 * and drops what arrives after the connection was aborted.
 */
import { type Observable, ValueStore } from '@ui-base/state/value-store';
import type {
  ActivationErrorStatus,
  ActivationState,
  ActivationStatus,
  ChatActivation,
} from '../../options/chat-options';

export const isActivationError = (status: ActivationStatus): boolean => status.endsWith('-error');

/** Checks whether the bot is enabled, and enables it on request. Without an adapter it is always ready. */
export class ChatActivationStore implements Observable<ActivationState> {
  readonly #state: ValueStore<ActivationState>;
  /** Aborted while disconnected. */
  #connection = AbortSignal.abort();
  /**
   * Holds the signal of the running connection instead of a flag, so a run left over from an
   * earlier connection doesn't block a new one.
   */
  #runningFor: AbortSignal | undefined;

  constructor(
    readonly adapter?: ChatActivation,
    readonly signal?: AbortSignal,
  ) {
    this.#state = new ValueStore(initialState(adapter, signal));
  }

  readonly subscribe = (listener: () => void) => this.#state.subscribe(listener);
  readonly getSnapshot = () => this.#state.getSnapshot();

  /** Returns a function that disconnects. */
  connect(): (() => void) | undefined {
    const { adapter, signal } = this;
    if (!adapter) return undefined;
    const controller = new AbortController();
    const cancel = () => {
      controller.abort();
      this.#state.set({ status: 'cancelled' });
    };
    this.#connection = controller.signal;
    // A signal that has already aborted fires no event, so it is handled by hand. The aborted
    // connection then also keeps `#run` from doing anything.
    if (signal?.aborted) cancel();
    signal?.addEventListener('abort', cancel, { signal: controller.signal });
    const { status } = this.getSnapshot();
    // A settled initial state from the host is trusted as it is. 'checking' and 'starting' are not
    // settled, so they are checked again, also when a disconnect cut off an earlier run.
    if (!adapter.initialState || status === 'checking' || status === 'starting') void this.#run('load');
    return () => controller.abort();
  }

  readonly start = (): void => {
    if (this.getSnapshot().status === 'not-started') void this.#run('start');
  };

  readonly retry = (): void => {
    const { status } = this.getSnapshot();
    if (isActivationError(status)) void this.#run(status === 'start-error' ? 'retry-start' : 'load');
  };

  async #run(kind: 'load' | 'start' | 'retry-start'): Promise<void> {
    const { adapter } = this;
    const signal = this.#connection;
    if (!adapter || signal.aborted || this.#runningFor === signal) return;
    this.#runningFor = signal;
    let failure: ActivationErrorStatus = 'load-error';
    // Throws after an abort, which ends the run before it can overwrite the state. `failure` is
    // set along with the status, so the catch block knows which step failed.
    const enter = (status: ActivationStatus, onFailure: ActivationErrorStatus = failure) => {
      signal.throwIfAborted();
      failure = onFailure;
      this.#state.set({ status });
    };
    // A failed eligibility call becomes 'collection-error', a failed status call 'load-error'.
    const check = async (): Promise<ActivationStatus> => {
      enter('checking', 'collection-error');
      if ((await adapter.isEligible(signal)) !== true) return 'disabled';
      failure = 'load-error';
      return adapter.getStatus(signal);
    };
    try {
      // A start that seemed to fail may have worked, so a retry checks first.
      const found = kind === 'start' ? 'not-started' : await check();
      // A load only reports what it found. A retried start also stops here if the check found
      // 'ready', and goes on to `adapter.start` only for 'not-started'.
      if (kind === 'load' || found !== 'not-started') return enter(found);
      enter('starting', 'start-error');
      await adapter.start(signal);
      // A resolved start isn't taken as proof that the bot is ready, so the status is asked again.
      enter(await check());
    } catch (error) {
      if (!signal.aborted) this.#state.set({ status: failure, error });
    } finally {
      // A newer connection may have begun its own run meanwhile, and its mark must stay.
      if (this.#runningFor === signal) this.#runningFor = undefined;
    }
  }
}

function initialState(adapter?: ChatActivation, signal?: AbortSignal): ActivationState {
  if (!adapter) return { status: 'ready' };
  if (signal?.aborted) return { status: 'cancelled' };
  // The host's plain 'error' is turned into 'load-error', because `isActivationError` looks for
  // the '-error' ending and `retry` would otherwise ignore it.
  const { status = 'checking', error } = adapter.initialState ?? {};
  return status === 'error' ? { status: 'load-error', error } : { status };
}
