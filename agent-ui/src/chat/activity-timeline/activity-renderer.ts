/*
 * Sets the contract between the timeline and whatever draws an item. The timeline builds one
 * context per item, and a built-in view or a caller's renderer reads the state from it and reports
 * back through `setExpanded`, `callbacks` and `emit`.
 */
import type { ReactNode } from 'react';
import type { ActivityStatus, SingleActivityItem, WebSearchResult } from './activity-item';
import {
  ActivityFileDiffStats,
  ActivityInlineCode,
  ActivityShellBlock,
  ActivityStatusIcon,
} from './activity-parts';
import { ActivityToolDisclosure } from './activity-tool-disclosure';

export interface ActivityCallbacks {
  /** Hears of every user action, after its named callback. */
  onItemEvent?(type: string, item: SingleActivityItem, payload?: unknown): void;
  onOpenFile?(path: string, itemId: string): void;
  onOpenDiff?(itemId: string, path: string): void;
  onApproveCommand?(itemId: string, scope: 'once' | 'session'): void;
  onDenyCommand?(itemId: string): void;
  onOpenSearchResult?(result: WebSearchResult, itemId: string): void;
}

/**
 * Handed to custom renderers in the context, so they can build rows that look like the built-in
 * ones. Renaming a key breaks those renderers.
 */
export const activityComponents = {
  ActivityFileDiffStats,
  ActivityInlineCode,
  ActivityShellBlock,
  ActivityStatusIcon,
  ActivityToolDisclosure,
};

export interface ActivityRendererContext<Item = SingleActivityItem> {
  item: Item;
  status: ActivityStatus;
  expanded: boolean;
  maxOutputLines: number;
  callbacks: ActivityCallbacks;
  components: typeof activityComponents;
  setExpanded(expanded: boolean): void;
  /**
   * Passes the event to `onItemEvent` with the item filled in. It doesn't call the named
   * callbacks, so a view calls those itself first.
   */
  emit(type: string, payload?: unknown): void;
}

export type ActivityRenderer = (context: ActivityRendererContext) => ReactNode;

export interface ActivityViewProps<Item> {
  item: Item;
  context: ActivityRendererContext;
}
