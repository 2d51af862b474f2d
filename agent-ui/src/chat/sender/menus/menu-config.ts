import type { MediaTagType } from '@agent-ui/chat/media/file-types';
import type { Editor, Range } from '@tiptap/core';
import type { MouseEvent, ReactNode } from 'react';

interface MenuSelection {
  editor: Editor;
  /** The trigger character and the query after it. */
  range: Range;
}

interface MenuItemProps {
  key: string;
  className: string;
  onMouseDown(event: MouseEvent): void;
  onMouseEnter(): void;
}

export interface MentionItem {
  label: string;
  value?: string;
  tagType?: MediaTagType;
  src?: string;
}

export interface MentionRenderProps {
  editor: Editor;
  query: string;
  items: MentionItem[];
  /** Accepts an item. */
  command(item: MentionItem): void;
}

/** Configures the mention menu or the slash command menu. Only `onSelect` changes the content. */
export interface MentionConfig {
  char?: string;
  option?: MentionItem[];
  shouldShow?(context: MenuSelection & { query: string }): boolean;
  onSelect?(item: MentionItem, selection: MenuSelection): void;
  renderItem?(item: MentionItem, props: MenuItemProps & { index: number }): ReactNode;
  /** Draws the icon before an item's label, for example a `MediaTagIcon`. */
  renderIcon?(item: MentionItem, className: string): ReactNode;
  /** Replaces the whole list. */
  render?(props: MentionRenderProps): ReactNode;
}

export interface CommandItem {
  label: string;
  value?: string;
  description?: string;
  icon?: ReactNode;
  suffix?: ReactNode;
  disabled?: boolean;
}

export interface CommandGroup {
  key?: string;
  title?: string;
  items: CommandItem[];
}

export interface CommandPanelConfig {
  char?: string;
  option?: CommandItem[] | CommandGroup[];
  filter?(item: CommandItem, query: string): boolean;
  onSelect?(item: CommandItem, selection: MenuSelection & { group: CommandGroup }): void;
  renderItem?(item: CommandItem, props: MenuItemProps & { active: boolean }): ReactNode;
  renderGroupTitle?(group: CommandGroup): ReactNode;
  renderEmpty?(query: string): ReactNode;
  className?: string;
  showEmptyState?: boolean;
  /** Distance in pixels between the panel and its anchor. */
  gap?: number;
  /** The panel takes this element's width and stands above it. Without it, the panel opens at the caret. */
  getAnchorElement?(editor: Editor): Element | null;
}

export interface MenuConfigs {
  mentionConfig?: MentionConfig;
  slashCommandConfig?: MentionConfig;
  commandPanelConfig?: CommandPanelConfig;
}

export interface MenuListHandle {
  /** Returns whether the list consumed the key. */
  onKeyDown(event: KeyboardEvent): boolean;
}
