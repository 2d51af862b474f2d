export type ListKey = string | number | bigint;

export type ScrollCause =
  | 'imperative'
  | 'user-input'
  | 'follow-output'
  | 'layout-adjustment'
  | 'restore'
  | 'initial-target'
  | 'turn-anchor';

/** The list's current movement and its cause. */
export interface ScrollActivity {
  phase: 'idle' | 'settling' | 'scrolling';
  owner: 'none' | 'user' | 'command' | 'automatic';
  cause: ScrollCause | null;
  direction: 'toward-end' | 'toward-start' | null;
}

export type ScrollAlign = 'auto' | 'start' | 'end' | 'center';

export interface ScrollCommandOptions {
  align?: ScrollAlign;
  behavior?: ScrollBehavior;
  /** The distance in pixels between the item and the edge that it is aligned to. */
  offset?: number;
  cause?: ScrollCause;
}

export type CancelReason = 'superseded' | 'user-input' | 'manual' | 'inactive' | 'unmount' | 'list-change';

export type ScrollResult =
  | { status: 'settled' | 'timeout' | 'not-found' }
  | { status: 'cancelled'; reason: CancelReason }
  | { status: 'failed'; error: unknown };

/** Each command resolves once its target has stood still, and never rejects. */
export interface ScrollCommands {
  scrollToKey(key: ListKey, options?: ScrollCommandOptions): Promise<ScrollResult>;
  scrollToIndex(index: number | 'LAST', options?: ScrollCommandOptions): Promise<ScrollResult>;
  scrollToOffset(offset: number, options?: ScrollCommandOptions): Promise<ScrollResult>;
  scrollBy(delta: number, options?: ScrollCommandOptions): Promise<ScrollResult>;
  scrollToEnd(options?: ScrollCommandOptions): Promise<ScrollResult>;
}

export interface ScrollPosition {
  scrollOffset: number;
  distanceFromEnd: number;
  isAtEnd: boolean;
}

export interface ScrollLocation extends ScrollPosition {
  firstVisibleIndex: number | undefined;
  lastVisibleIndex: number | undefined;
  isScrolling: boolean;
  viewportStartInset: number;
  viewportEndInset: number;
  effectiveViewportHeight: number;
  activity: ScrollActivity;
}

/** The first visible item, and where it stands. */
export interface ViewportSnapshot {
  itemKey: ListKey;
  itemIndex: number;
  /** From the viewport's start inset to the item's top; negative when the item starts above it. */
  viewportOffset: number;
  atEnd: boolean;
  scrollOffset: number;
  distanceFromEnd: number;
}

/** The parts of the viewport that are covered, in pixels. */
export interface Insets {
  start: number;
  end: number;
}
