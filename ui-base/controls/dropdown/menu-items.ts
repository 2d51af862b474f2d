// Where the browser supports focus groups, it handles Up and Down itself.
export const HAS_FOCUS_GROUPS = 'focusGroup' in HTMLElement.prototype;

/** Returns the enabled items, excluding those of nested menus. */
export function dropdownMenuItems(menu: Element | null): HTMLElement[] {
  const items = [...(menu?.querySelectorAll<HTMLElement>('.kx-dropdown__item:not(:disabled)') ?? [])];
  return items.filter((item) => item.closest('[role="menu"]') === menu);
}

/** Returns the item that a key moves to, wrapping around at both ends. */
export function itemForKey(key: string, items: readonly HTMLElement[], current: Element | null) {
  const index = items.indexOf(current as HTMLElement);
  switch (key) {
    case 'Home':
      return items[0];
    case 'End':
      return items.at(-1);
    case 'ArrowDown':
      return items[(index + 1) % items.length];
    case 'ArrowUp':
      return items.at(index < 0 ? -1 : index - 1);
    default:
      return undefined;
  }
}
