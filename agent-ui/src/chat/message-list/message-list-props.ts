import type { AriaAttributes, AriaRole, CSSProperties, ReactNode, Ref } from 'react';
import type {
  Insets,
  ListKey,
  ScrollCommandOptions,
  ScrollCommands,
  ScrollLocation,
  ScrollResult,
  ViewportSnapshot,
} from './scroll-types';

export interface ItemRenderContext<Item> {
  item: Item;
  index: number;
  previousItem: Item | null;
  nextItem: Item | null;
  isFirstItem: boolean;
  isLastItem: boolean;
}

export type InitialTarget =
  | { kind: 'end'; behavior?: ScrollBehavior }
  | { kind: 'index'; index: number | 'LAST'; options?: ScrollCommandOptions }
  | { kind: 'key'; key: ListKey; options?: ScrollCommandOptions };

/** Everything that a list needs to come back at the same place. */
export interface MessageListState {
  version: number;
  listKey: ListKey;
  layoutKey?: unknown;
  scrollOffset: number;
  atEnd: boolean;
  anchor?: { itemKey: ListKey; viewportOffset: number };
  measurements: { itemKey: ListKey; size: number }[];
}

/** A `Map` is a valid store. */
interface MessageListStateStore {
  get(listKey: ListKey): MessageListState | undefined;
  set(listKey: ListKey, state: MessageListState): void;
  /** Marks the list with this key as in use. */
  touch?(listKey: ListKey): void;
}

export interface MessageListHandle extends ScrollCommands {
  cancelScroll(): void;
  /** Drops all row heights and measures again. */
  measure(): void;
  getScrollElement(): HTMLElement | null;
  getItemElement(key: ListKey): HTMLElement | null;
  getScrollLocation(): ScrollLocation;
  captureViewportSnapshot(): ViewportSnapshot | undefined;
  captureState(): MessageListState;
}

/** The common props of the virtual and the simple list. Both fill their parent's height. */
export interface BaseListProps<Item> {
  /** Identifies the conversation. Another key builds a new list. */
  listKey: ListKey;
  items: readonly Item[];
  getItemKey(item: Item, index: number): ListKey;
  /** While this function stays the same, a row renders again only when its context changes. */
  renderItem(context: ItemRenderContext<Item>): ReactNode;
  followOutput?: 'auto' | 'smooth' | false;
  atEndThreshold?: number;
  shortContentAlign?: 'start' | 'end';
  itemClassName?: string | ((context: ItemRenderContext<Item>) => string | undefined);
  className?: string;
  style?: CSSProperties;
  scrollerClassName?: string;
  scrollerStyle?: CSSProperties;
  emptyState?: ReactNode;
  role?: AriaRole;
  ariaLive?: AriaAttributes['aria-live'];
  ariaLabel?: string;
  ariaBusy?: boolean;
}

export interface MessageListProps<Item> extends BaseListProps<Item> {
  ref?: Ref<MessageListHandle>;
  estimateItemSize(item: Item, index: number): number;
  /** Row heights are valid only under one value of this. */
  layoutKey?: unknown;
  /** Pass false while the list is hidden. */
  active?: boolean;
  overscan?: number;
  initialTarget?: InitialTarget;
  initialState?: MessageListState;
  stateStore?: MessageListStateStore;
  viewportInsets?: Partial<Insets>;
  slots?: { header?: ReactNode; footer?: ReactNode; stickyHeader?: ReactNode; stickyFooter?: ReactNode };
  onPersistedStateChange?(state: MessageListState): void;
  onInitialTargetSettled?(result: ScrollResult): void;
  onScrollLocationChange?(location: ScrollLocation): void;
  onViewportSnapshotChange?(snapshot: ViewportSnapshot | undefined): void;
}

export const DEFAULT_AT_END_THRESHOLD = 80;
export const DEFAULT_ITEM_SIZE = 120;
