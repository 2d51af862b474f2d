import type { PreviewActionItem, PreviewActionList } from '../model/preview-action';

export type ActionGroups = readonly (readonly PreviewActionItem[])[];

/** Sorts a host's actions into the pinned ones and the groups of the menu. No group is empty. */
export function groupActions(actions: PreviewActionList): {
  pinned: PreviewActionItem[];
  groups: ActionGroups;
} {
  let singles: PreviewActionItem[] = [];
  const groups: (readonly PreviewActionItem[])[] = [singles];
  for (const entry of actions) {
    if ('key' in entry) {
      singles.push(entry);
    } else if (entry.length > 0) {
      singles = [];
      groups.push(entry, singles);
    }
  }
  return {
    pinned: groups.flat().filter((item) => item.pinned),
    groups: groups.map((group) => group.filter((item) => !item.pinned)).filter((group) => group.length > 0),
  };
}
