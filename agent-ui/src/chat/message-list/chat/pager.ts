import { ValueStore } from '@ui-base/state/value-store';
import type { ListKey, ScrollLocation } from '../scroll-types';
import type { PageDirection, PaginationOptions } from './chat-message-list-props';

export interface PagerInput {
  listKey: ListKey;
  keys: readonly ListKey[];
  active: boolean;
  pagination: PaginationOptions | undefined;
}

interface Edge {
  isNear: boolean;
  inFlight?: AbortController;
  /** The boundary of the last load, which isn't asked for twice. */
  loadedAt?: ListKey;
  /** After a failure, the next attempt waits until the reader moves again. */
  failedAt?: number;
}

const DIRECTIONS = ['before', 'after'] as const;
const DEFAULT_THRESHOLD = 150;

/** Loads the next page of one conversation when the reader nears an edge. */
export class Pager {
  /** True while a page after the end is arriving, which the list must not follow. */
  readonly suppressesFollow = new ValueStore(false);
  readonly #edges: Record<PageDirection, Edge> = { before: { isNear: false }, after: { isNear: false } };
  readonly #locate: () => ScrollLocation | undefined;
  #input: PagerInput | undefined;
  #isEngaged = false;
  #inputCount = 0;

  constructor(locate: () => ScrollLocation | undefined) {
    this.#locate = locate;
  }

  update(input: PagerInput): void {
    this.#input = input;
    for (const direction of DIRECTIONS) {
      const edge = this.#edges[direction];
      const options = input.pagination?.[direction];
      if (!input.active || !options) this.#abort(direction);
      const isExhausted = !options?.hasMore && !options?.isLoading;
      if (!edge.inFlight && (isExhausted || edge.loadedAt !== this.#boundary(direction)))
        this.#forget(direction);
    }
    // A page that has just arrived has moved the edge away, so the last reported location is out of date.
    const location = input.pagination && this.#locate();
    if (location) this.#loadNearEdges(location);
  }

  /** Paging starts once the list has opened, or the user has begun to scroll it. */
  engage(): void {
    this.#isEngaged = true;
  }

  onLocation(location: ScrollLocation): void {
    const { owner, direction } = location.activity;
    if (owner === 'user' && direction) this.engage();
    if (owner === 'user' || owner === 'command') this.#inputCount++;
    this.#loadNearEdges(location);
  }

  stop(): void {
    for (const direction of DIRECTIONS) this.#abort(direction);
  }

  #loadNearEdges({ scrollOffset, distanceFromEnd, activity }: ScrollLocation): void {
    for (const direction of DIRECTIONS) {
      const edge = this.#edges[direction];
      const threshold = this.#input?.pagination?.[direction]?.threshold ?? DEFAULT_THRESHOLD;
      const isNear = (direction === 'before' ? scrollOffset : distanceFromEnd) <= threshold;
      if (edge.isNear && !isNear && (activity.owner === 'user' || activity.owner === 'command'))
        this.#forget(direction);
      edge.isNear = isNear;
      if (isNear) void this.#load(direction);
    }
  }

  async #load(direction: PageDirection): Promise<void> {
    const edge = this.#edges[direction];
    const options = this.#input?.pagination?.[direction];
    const boundaryKey = this.#boundary(direction);
    if (!this.#input?.active || !this.#isEngaged || !options?.hasMore || options.isLoading) return;
    if (
      boundaryKey === undefined ||
      edge.inFlight ||
      edge.loadedAt === boundaryKey ||
      edge.failedAt === this.#inputCount
    )
      return;

    const load = new AbortController();
    const request = { direction, listKey: this.#input.listKey, boundaryKey };
    edge.inFlight = load;
    edge.loadedAt = boundaryKey;
    if (direction === 'after') this.suppressesFollow.set(true);
    try {
      await options.onLoad({ ...request, signal: load.signal });
    } catch (error) {
      if (load.signal.aborted) return;
      edge.inFlight = undefined;
      edge.failedAt = this.#inputCount;
      this.#forget(direction);
      this.#input.pagination?.onError?.(error, request);
      return;
    }
    if (load.signal.aborted) return;
    edge.inFlight = undefined;
    this.update(this.#input);
  }

  #boundary(direction: PageDirection): ListKey | undefined {
    return this.#input?.keys.at(direction === 'before' ? 0 : -1);
  }

  #abort(direction: PageDirection): void {
    this.#edges[direction].inFlight?.abort();
    this.#edges[direction].inFlight = undefined;
    this.#forget(direction);
  }

  #forget(direction: PageDirection): void {
    this.#edges[direction].loadedAt = undefined;
    if (direction === 'after') this.suppressesFollow.set(false);
  }
}
