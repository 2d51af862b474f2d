/*
 * Declares the contract between the side menu and the code that places it. Options cover looks,
 * labels and callbacks, and props add the items, their key function and the scroll command that
 * moves the list. The controller is the state a custom `render` receives, and an item context is
 * the snapshot passed to callbacks, label functions and the preview slot.
 */
import type { CSSProperties, ReactNode } from 'react';
import type { ListKey, ScrollAlign, ScrollCommands, ScrollResult } from '../scroll-types';

export interface SideMenuItemContext<Item> {
  item: Item;
  index: number;
  itemKey: ListKey;
  isActive: boolean;
  isHovered: boolean;
  /** A navigation to the item is under way. */
  isPending: boolean;
}

/**
 * Keys and indexes come in pairs, but `activeKey` can hold a key that is not among the items, and
 * then `activeIndex` is undefined.
 */
export interface SideMenuController<Item> {
  active: boolean;
  side: 'left' | 'right';
  items: readonly Item[];
  activeKey: ListKey | undefined;
  activeIndex: number | undefined;
  hoveredKey: ListKey | undefined;
  hoveredIndex: number | undefined;
  pendingKey: ListKey | undefined;
  pendingIndex: number | undefined;
  getItemContext(key: ListKey | undefined): SideMenuItemContext<Item> | undefined;
  navigateToKey: ScrollCommands['scrollToKey'];
  setHoveredKey(key: ListKey | undefined): void;
}

export interface SideMenuOptions<Item> {
  active?: boolean;
  /**
   * Wins over the key the menu tracks itself; with undefined, the menu's own key applies again.
   */
  activeKey?: ListKey;
  defaultActiveKey?: ListKey;
  scrollAlign?: ScrollAlign;
  scrollBehavior?: ScrollBehavior;
  side?: 'left' | 'right';
  className?: string;
  style?: CSSProperties;
  ariaLabel?: string;
  emptyState?: ReactNode;
  markerClassName?: string | ((context: SideMenuItemContext<Item>) => string | undefined);
  railClassName?: string;
  railStyle?: CSSProperties;
  overscan?: number;
  slots?: { preview?(context: SideMenuItemContext<Item>): ReactNode };
  getItemLabel?(context: SideMenuItemContext<Item>): ReactNode;
  getItemDescription?(context: SideMenuItemContext<Item>): ReactNode;
  /** Renders the whole menu instead of the rail. */
  render?(controller: SideMenuController<Item>): ReactNode;
  /**
   * Comes without a key and context when the menu drops its own active key because that item left
   * the list.
   */
  onActiveKeyChange?(key: ListKey | undefined, context?: SideMenuItemContext<Item>): void;
  onItemClick?(context: SideMenuItemContext<Item>): void;
  onNavigateSettled?(context: SideMenuItemContext<Item> & { result: ScrollResult }): void;
}

export interface SideMenuProps<Item> extends SideMenuOptions<Item> {
  items: readonly Item[];
  getItemKey(item: Item, index: number): ListKey;
  scrollToKey: ScrollCommands['scrollToKey'];
  /** Identifies the conversation. */
  navigationKey?: ListKey;
}
