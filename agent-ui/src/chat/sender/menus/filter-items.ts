/*
 * Narrows menu options to the items that match what the user typed. Both exported functions share
 * one case-insensitive substring test, in which a blank query matches every item.
 */
import type { CommandGroup, CommandItem, CommandPanelConfig, MentionItem } from './menu-config';

export function filterMentionItems(option: MentionItem[] | undefined, query: string): MentionItem[] {
  return option?.filter(({ label, value }) => containsQuery([label, value], query)) ?? [];
}

/** Returns the groups that have matching items. A plain list of items counts as one group without a title. */
export function filterCommandGroups(
  option: CommandPanelConfig['option'] = [],
  query: string,
  filter?: CommandPanelConfig['filter'],
): CommandGroup[] {
  const groups = isGrouped(option) ? option : [{ items: option }];
  // A blank query bypasses the host's filter. The substring test then accepts each item, because
  // every label contains the empty string.
  const matches = (item: CommandItem) =>
    filter && query.trim()
      ? filter(item, query)
      : containsQuery([item.label, item.value, item.description], query);
  return groups
    .map((group) => ({ ...group, items: group.items.filter(matches) }))
    .filter(({ items }) => items.length > 0);
}

function isGrouped(option: CommandItem[] | CommandGroup[]): option is CommandGroup[] {
  // Only the first entry is inspected, so an option must not mix items and groups. An empty array
  // counts as ungrouped and ends up as one empty group, which is dropped.
  return option[0] !== undefined && 'items' in option[0];
}

function containsQuery(texts: (string | undefined)[], query: string): boolean {
  const wanted = query.trim().toLowerCase();
  return texts.some((text) => text?.toLowerCase().includes(wanted));
}
