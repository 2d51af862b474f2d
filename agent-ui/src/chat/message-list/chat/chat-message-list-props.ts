import type { ReactNode } from 'react';
import type { MessageListProps } from '../message-list-props';
import type { ListKey, ScrollLocation } from '../scroll-types';
import type { SideMenuOptions } from '../side-menu/side-menu-props';

/** One turn of the agent. */
export interface ChatRun {
  runKey: ListKey;
  /** The item that started the turn, normally the user's message. */
  anchorItemKey: ListKey;
  /** Anything but "running" means finished. */
  status: string;
}

export interface TurnAnchorOptions {
  /** Holds the anchor item at the top while the agent answers, or the list at its end. */
  mode?: 'top' | 'bottom';
  behavior?: ScrollBehavior;
  offset?: number;
  /** Of an anchor item taller than `tallerThan`, only the last `visibleHeight` pixels stay in view. */
  clamp?: false | { tallerThan?: number; visibleHeight?: number };
}

export type PageDirection = 'before' | 'after';

interface PageRequest {
  direction: PageDirection;
  listKey: ListKey;
  /** The key of the first item for "before", and of the last one for "after". */
  boundaryKey: ListKey;
}

export interface PaginationEdge {
  hasMore: boolean;
  isLoading?: boolean;
  threshold?: number;
  loadingState?: ReactNode;
  onLoad(request: PageRequest & { signal: AbortSignal }): unknown;
}

export interface PaginationOptions {
  before?: PaginationEdge;
  after?: PaginationEdge;
  onError?(error: unknown, request: PageRequest): void;
}

export interface ScrollToLatestOptions {
  threshold?: number;
  behavior?: ScrollBehavior;
  render?(button: {
    location: ScrollLocation | undefined;
    visible: boolean;
    pending: boolean;
    onClick(): void;
  }): ReactNode;
}

export interface MissingKeyResolver {
  /** Returns or promises a truthy value if the item has been or will be added to the list. */
  resolve(request: {
    key: ListKey;
    listKey: ListKey;
    firstKey: ListKey | undefined;
    lastKey: ListKey | undefined;
    signal: AbortSignal;
  }): unknown;
  timeoutMs?: number;
}

export interface ChatMessageListProps<Item> extends Omit<MessageListProps<Item>, 'estimateItemSize'> {
  estimateItemSize?: MessageListProps<Item>['estimateItemSize'];
  initialLoading?: boolean;
  initialLoadingState?: ReactNode;
  run?: ChatRun | null;
  turnAnchor?: TurnAnchorOptions | false;
  pagination?: PaginationOptions;
  scrollToLatestButton?: ScrollToLatestOptions | false;
  sideMenu?: boolean | SideMenuOptions<Item>;
  missingKeyResolver?: MissingKeyResolver;
}
