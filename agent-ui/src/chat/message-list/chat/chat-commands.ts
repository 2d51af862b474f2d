/*
 * Passes scroll commands on to the mounted list, and holds back a `scrollToKey` for an absent item
 * until a resolver has brought it in. One such scroll can be pending at a time: a further scroll
 * command replaces it, unless it is an equal `scrollToKey`, which shares its promise. The pending
 * scroll goes ahead when the resolver has answered truthily and the key is in `input.keys`,
 * whichever happens first. Nothing here watches for new items, so the owner must assign `input`
 * and then call `reconcile`.
 */
import type { KeyIndex } from '../list-keys';
import type { MessageListHandle } from '../message-list-props';
import type { CancelReason, ListKey, ScrollCommandOptions, ScrollResult } from '../scroll-types';
import type { MissingKeyResolver } from './chat-message-list-props';

export interface ChatCommandsInput {
  listKey: ListKey;
  keys: KeyIndex;
  active: boolean;
  resolver: MissingKeyResolver | undefined;
}

/** A scroll that waits for its item to be loaded. */
interface Resolution {
  listKey: ListKey;
  key: ListKey;
  options: ScrollCommandOptions;
  /**
   * Set once the resolver has answered truthily; until then, an item that turns up doesn't start
   * the scroll.
   */
  isPromised: boolean;
  abort: AbortController;
  timer: ReturnType<typeof setTimeout>;
  result: Promise<ScrollResult>;
  /**
   * Accepts a promise too, so that the caller's result becomes that of the scroll started on
   * arrival.
   */
  resolve(result: ScrollResult | Promise<ScrollResult>): void;
}

const DEFAULT_TIMEOUT_MS = 10_000;
const INACTIVE: ScrollResult = { status: 'cancelled', reason: 'inactive' };

/** Wraps the list's handle, so that `scrollToKey` can ask the host for an item that isn't loaded. */
export class ChatCommands {
  readonly #list: () => MessageListHandle | null;
  input: ChatCommandsInput;
  #pending: Resolution | undefined;

  constructor(list: () => MessageListHandle | null, input: ChatCommandsInput) {
    this.#list = list;
    this.input = input;
  }

  readonly handle: MessageListHandle = {
    scrollToKey: (key, options = {}) => this.#scrollToKey(key, options),
    scrollToIndex: (index, options) => this.#run((list) => list.scrollToIndex(index, options)),
    scrollToOffset: (offset, options) => this.#run((list) => list.scrollToOffset(offset, options)),
    scrollBy: (delta, options) => this.#run((list) => list.scrollBy(delta, options)),
    scrollToEnd: (options) => this.#run((list) => list.scrollToEnd(options)),
    cancelScroll: () => {
      this.cancelResolution('manual');
      this.#list()?.cancelScroll();
    },
    measure: () => this.#list()?.measure(),
    getScrollElement: () => this.#list()?.getScrollElement() ?? null,
    getItemElement: (key) => this.#list()?.getItemElement(key) ?? null,
    captureViewportSnapshot: () => this.#list()?.captureViewportSnapshot(),
    getScrollLocation: () => this.#mountedList().getScrollLocation(),
    captureState: () => this.#mountedList().captureState(),
  };

  /** Ends or completes the pending resolution after `input` has changed. */
  reconcile(): void {
    // Comes before the arrival check, because another conversation may hold an item with the same
    // key. With nothing pending the keys differ as well, and the cancel does nothing.
    if (this.#pending?.listKey !== this.input.listKey) this.cancelResolution('list-change');
    if (!this.input.active) this.cancelResolution('inactive');
    this.#scrollIfArrived();
  }

  cancelResolution(reason: CancelReason): void {
    // Aborting comes first, since `#finish` clears `#pending` and the signal would then be out of
    // reach.
    this.#pending?.abort.abort(reason);
    this.#finish(this.#pending, { status: 'cancelled', reason });
  }

  async #run(command: (list: MessageListHandle) => Promise<ScrollResult>): Promise<ScrollResult> {
    this.cancelResolution('superseded');
    const list = this.#list();
    // Kept from before the wait, as `input` may belong to another conversation by the time the
    // command ends.
    const { listKey } = this.input;
    const result = list ? await command(list) : INACTIVE;
    // The inner list is unmounted whole when the conversation changes, and can't tell why.
    const wasReplaced =
      result.status === 'cancelled' && result.reason === 'unmount' && listKey !== this.input.listKey;
    return wasReplaced ? { status: 'cancelled', reason: 'list-change' } : result;
  }

  #scrollToKey(key: ListKey, options: ScrollCommandOptions): Promise<ScrollResult> {
    // Must precede the cancel below, which would end the very request that is to be shared.
    if (this.#pending?.key === key && describe(this.#pending.options) === describe(options))
      return this.#pending.result;
    const { listKey, active, keys, resolver } = this.input;
    this.cancelResolution('superseded');
    if (!active || !this.#list()) return Promise.resolve(INACTIVE);
    // A loaded key needs no wait, and without a resolver there is nobody to ask.
    if (!resolver || keys.indexOf(key) >= 0) return this.#run((list) => list.scrollToKey(key, options));

    let resolve!: Resolution['resolve'];
    const result = new Promise<ScrollResult>((settle) => {
      resolve = settle;
    });
    const abort = new AbortController();
    // One timer covers both the resolver's answer and the arrival of the item after it.
    const timer = setTimeout(() => {
      abort.abort('timeout');
      this.#finish(resolution, { status: 'timeout' });
    }, resolver.timeoutMs ?? DEFAULT_TIMEOUT_MS);
    const resolution: Resolution = {
      listKey,
      key,
      options,
      isPromised: false,
      abort,
      timer,
      result,
      resolve,
    };
    // Set before asking, because a resolver that throws synchronously reaches `#finish` at once,
    // and that ignores a resolution which isn't pending.
    this.#pending = resolution;
    void this.#ask(resolver, resolution);
    return result;
  }

  async #ask(resolver: MissingKeyResolver, resolution: Resolution): Promise<void> {
    const { listKey, keys } = this.input;
    const { key, abort } = resolution;
    try {
      const request = {
        key,
        listKey,
        firstKey: keys.keys[0],
        lastKey: keys.keys.at(-1),
        signal: abort.signal,
      };
      resolution.isPromised = Boolean(await resolver.resolve(request));
      // The item may have been added before the answer came, in which case no later `reconcile`
      // need follow.
      if (resolution.isPromised) this.#scrollIfArrived();
      else this.#finish(resolution, { status: 'not-found' });
    } catch (error) {
      this.#finish(resolution, { status: 'failed', error });
    }
  }

  #scrollIfArrived(): void {
    const pending = this.#pending;
    if (!pending?.isPromised || this.input.keys.indexOf(pending.key) < 0) return;
    // Calls the list directly, since `#run` would first cancel this resolution as superseded.
    this.#finish(pending, this.#list()?.scrollToKey(pending.key, pending.options) ?? INACTIVE);
  }

  #finish(resolution: Resolution | undefined, result: ScrollResult | Promise<ScrollResult>): void {
    // The first of answer, arrival, timeout and cancel decides the result; whatever comes later
    // for the same resolution is ignored.
    if (!resolution || resolution !== this.#pending) return;
    this.#pending = undefined;
    clearTimeout(resolution.timer);
    resolution.resolve(result);
  }

  #mountedList(): MessageListHandle {
    const list = this.#list();
    if (!list) throw new Error('ChatMessageList is not mounted');
    return list;
  }
}

/**
 * Fills in the defaults to make options comparable: {} gives "auto,auto,0,imperative", the same as
 * { offset: 0 }.
 */
function describe({
  align = 'auto',
  behavior = 'auto',
  offset = 0,
  cause = 'imperative',
}: ScrollCommandOptions): string {
  return [align, behavior, offset, cause].join();
}
