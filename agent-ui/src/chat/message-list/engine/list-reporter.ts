import { STATE_VERSION, usableMeasurements } from '../list-state';
import type { MessageListProps, MessageListState } from '../message-list-props';
import type { ScrollActivity, ScrollLocation, ViewportSnapshot } from '../scroll-types';
import type { ListViewport } from './list-viewport';
import { nearlyEqual } from './scroll-geometry';

export type ReporterProps = Pick<
  MessageListProps<unknown>,
  | 'listKey'
  | 'layoutKey'
  | 'stateStore'
  | 'onPersistedStateChange'
  | 'onScrollLocationChange'
  | 'onViewportSnapshotChange'
>;

const SAVE_DELAY_MS = 120;
const LOCATION_PIXELS = [
  'scrollOffset',
  'distanceFromEnd',
  'viewportStartInset',
  'viewportEndInset',
  'effectiveViewportHeight',
] as const;
const SNAPSHOT_PIXELS = ['viewportOffset', 'scrollOffset', 'distanceFromEnd'] as const;

/** Reports the scroll position to the host, and saves it. */
export class ListReporter {
  /** The last known scroll position. A hidden list can't be measured. */
  place: ViewportSnapshot | undefined;
  readonly #viewport: ListViewport;
  readonly #props: () => ReporterProps;
  #sentLocation: ScrollLocation | undefined;
  #sentSnapshot: ViewportSnapshot | undefined;
  #saveTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(viewport: ListViewport, props: () => ReporterProps) {
    this.#viewport = viewport;
    this.#props = props;
  }

  notePlace(): void {
    if (this.#viewport.settings.active) this.place = this.#viewport.snapshot() ?? this.place;
  }

  report(activity: ScrollActivity, force = false): void {
    if (!this.#viewport.settings.active) return;
    const { onScrollLocationChange, onViewportSnapshotChange } = this.#props();
    const location = onScrollLocationChange && this.#viewport.location(activity);
    if (location && (force || !nearlyEqual(location, this.#sentLocation, LOCATION_PIXELS))) {
      this.#sentLocation = location;
      onScrollLocationChange(location);
    }
    const snapshot = onViewportSnapshotChange && this.#viewport.snapshot();
    if (force || !nearlyEqual(snapshot, this.#sentSnapshot, SNAPSHOT_PIXELS)) {
      this.#sentSnapshot = snapshot;
      onViewportSnapshotChange?.(snapshot);
    }
  }

  captureState(): MessageListState {
    this.notePlace();
    const { listKey, layoutKey } = this.#props();
    const { virtualizer, settings } = this.#viewport;
    const sizes = Array.from(virtualizer.itemSizeCache, ([itemKey, size]) => ({ itemKey, size }));
    return {
      version: STATE_VERSION,
      listKey,
      layoutKey,
      scrollOffset: this.place?.scrollOffset ?? 0,
      atEnd: this.place?.atEnd ?? true,
      anchor: this.place && { itemKey: this.place.itemKey, viewportOffset: this.place.viewportOffset },
      measurements: usableMeasurements(sizes, settings.keys),
    };
  }

  scheduleSave(): void {
    clearTimeout(this.#saveTimer);
    if (this.#viewport.settings.active) this.#saveTimer = setTimeout(() => this.save(), SAVE_DELAY_MS);
  }

  save(): void {
    clearTimeout(this.#saveTimer);
    const { listKey, stateStore, onPersistedStateChange } = this.#props();
    // A list that has never shown a row would overwrite the saved place with nothing.
    if (!this.place || !(stateStore || onPersistedStateChange)) return;
    const state = this.captureState();
    stateStore?.set(listKey, state);
    if (this.#viewport.settings.active) onPersistedStateChange?.(state);
  }
}
