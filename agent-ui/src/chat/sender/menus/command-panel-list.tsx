/*
 * Shows the commands that match the query, in their groups, and lets one be picked by keyboard or
 * pointer. Filtering yields the groups and a flat list of entries; `useActiveItem` works on the
 * flat indexes, and the markup goes back to the groups. The parent reaches the list's handle
 * through `ref`, and a choice is reported through `onSelect` with its item and group.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { classNames } from '@ui-base/text/class-names';
import { type Ref, useMemo } from 'react';
import { filterCommandGroups } from './filter-items';
import type { CommandGroup, CommandItem, CommandPanelConfig, MenuListHandle } from './menu-config';
import { useActiveItem } from './use-active-item';

interface CommandPanelListProps {
  ref?: Ref<MenuListHandle>;
  config: CommandPanelConfig;
  query: string;
  onSelect(item: CommandItem, group: CommandGroup): void;
}

export function CommandPanelList({ ref, config, query, onSelect }: CommandPanelListProps) {
  const block = useBlockClass('sender-rich-text-area-extension-command-panel-slot-command-panel-list');
  const { option, filter, renderItem, renderGroupTitle, renderEmpty } = config;
  // Groups and entries are computed together because rendering matches them by identity:
  // `entry.group === group` would fail against groups from another filter run.
  const { groups, entries } = useMemo(() => {
    const groups = filterCommandGroups(option, query, filter);
    // Indexes run on across groups: with groups of two and three items, the second starts at index
    // 2. The key is the value or else the label, so it must be unique within a group for React.
    const entries = groups
      .flatMap((group) => group.items.map((item) => ({ item, group })))
      .map(({ item, group }, index) => ({ item, group, index, key: item.value ?? item.label }));
    return { groups, entries };
  }, [option, query, filter]);
  // Disabled items keep their index but are left out of `enabled`: if the second of three is
  // disabled, that is [0, 2]. The reset key changes with the query or the listed keys, not when
  // equal items merely arrive in a new array.
  const { listRef, active, handlersOf } = useActiveItem({
    ref,
    enabled: entries.filter(({ item }) => !item.disabled).map(({ index }) => index),
    resetKey: [query, ...entries.map(({ key }) => key)].join('\n'),
    alwaysConsumes: true,
    // The index must come from this render's entries, which is why the lookup is asserted to
    // succeed.
    accept: (index) => onSelect(entries[index]!.item, entries[index]!.group),
  });

  const renderEntry = ({ item, index, key }: (typeof entries)[number]) => {
    const isActive = index === active;
    const className = classNames(
      `${block}--item`,
      isActive && `${block}--item-active`,
      item.disabled && `${block}--item-disabled`,
    );
    // A custom renderer gets the handlers, class and active state and has to apply them itself.
    // The wrapper carries the key and `data-cmd-index`, so the entry can be found in either form.
    if (renderItem) {
      return (
        <div key={key} data-cmd-index={index}>
          {renderItem(item, { ...handlersOf(index), key, className, active: isActive })}
        </div>
      );
    }
    return (
      <div
        key={key}
        role="option"
        tabIndex={-1}
        aria-selected={isActive}
        aria-disabled={item.disabled}
        data-cmd-index={index}
        className={className}
        {...handlersOf(index)}
      >
        {item.icon && <span className={`${block}--item-icon`}>{item.icon}</span>}
        <span className={`${block}--item-main`}>
          <span className={`${block}--item-label`}>{item.label}</span>
          {item.description && <span className={`${block}--item-description`}>{item.description}</span>}
        </span>
        {item.suffix && <span className={`${block}--item-suffix`}>{item.suffix}</span>}
      </div>
    );
  };

  // An empty list is hidden rather than removed, so `listRef` keeps its element. It stays visible
  // if `showEmptyState` or `renderEmpty` is set. A `renderGroupTitle` that returns null or
  // undefined falls back to the plain title.
  return (
    <div
      ref={listRef}
      role="listbox"
      hidden={!entries.length && !config.showEmptyState && !renderEmpty}
      className={classNames(`${block}--command-panel`, config.className)}
    >
      {groups.map((group, position) => (
        <div key={group.key ?? group.title ?? position} className={`${block}--group`}>
          {group.title &&
            (renderGroupTitle?.(group) ?? <div className={`${block}--group-title`}>{group.title}</div>)}
          {entries.filter((entry) => entry.group === group).map(renderEntry)}
        </div>
      ))}
      {!entries.length && renderEmpty?.(query)}
    </div>
  );
}
