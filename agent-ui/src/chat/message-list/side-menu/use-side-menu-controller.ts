/*
 * Holds which item is active, hovered and being navigated to, and runs the navigation itself. A
 * navigation marks its key pending and active, informs the caller, awaits the scroll command and
 * then settles, unless a newer navigation or a deactivation has replaced it. Layout effects keep
 * this state in line with the items and the `active` flag.
 */
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { respectMotionPreference } from '@ui-base/theme/reduced-motion';
import { useLayoutEffect, useRef, useState } from 'react';
import type { KeyIndex } from '../list-keys';
import type { ListKey, ScrollCommandOptions, ScrollResult } from '../scroll-types';
import type { SideMenuController, SideMenuProps } from './side-menu-props';

/** The menu's state for one conversation. */
export function useSideMenuController<Item>(
  props: SideMenuProps<Item>,
  keys: KeyIndex,
): SideMenuController<Item> {
  const { items, active = true, side = 'right', scrollAlign = 'start', scrollBehavior = 'smooth' } = props;
  // Read on the first render only: the given default, or else the last item, which is undefined
  // for an empty list.
  const [ownKey, setOwnKey] = useState(props.defaultActiveKey ?? keys.keys.at(-1));
  const [hovered, setHoveredKey] = useState<ListKey>();
  const [pending, setPendingKey] = useState<ListKey>();
  // False while a list that began empty still waits for its first items to choose a starting key.
  const hasDefault = useRef(ownKey !== undefined);
  /** Rises whenever the navigation under way stops being the current one. */
  const epoch = useRef(0);

  const indexOf = (key: ListKey | undefined) => (keys.indexOf(key) < 0 ? undefined : keys.indexOf(key));
  const ifPresent = (key: ListKey | undefined) => (indexOf(key) === undefined ? undefined : key);
  const activeKey = props.activeKey ?? ownKey;
  // A key whose item has gone reads as undefined although the state still holds it, so no consumer
  // sees a stale hover or pending mark.
  const hoveredKey = ifPresent(hovered);
  const pendingKey = ifPresent(pending);
  const getItemContext = (itemKey: ListKey | undefined) => {
    const index = indexOf(itemKey);
    if (index === undefined || itemKey === undefined) return undefined;
    return {
      item: items[index] as Item,
      index,
      itemKey,
      isActive: itemKey === activeKey,
      isHovered: itemKey === hoveredKey,
      isPending: itemKey === pendingKey,
    };
  };

  // The cleanup runs when the menu turns inactive or unmounts. Raising the epoch there keeps a
  // scroll that finishes later from settling.
  useLayoutEffect(() => {
    if (!active) return;
    return () => {
      epoch.current++;
      setHoveredKey(undefined);
      setPendingKey(undefined);
    };
  }, [active]);

  // Picks the last key once the first items arrive. After that it only clears an own key whose
  // item was removed, and leaves a key set by the caller alone.
  const followItems = useStableCallback((current: KeyIndex) => {
    if (!current.keys.length && !hasDefault.current) return;
    if (!hasDefault.current) {
      hasDefault.current = true;
      setOwnKey(current.keys.at(-1));
    } else if (props.activeKey === undefined && ownKey !== undefined && current.indexOf(ownKey) < 0) {
      setOwnKey(undefined);
      props.onActiveKeyChange?.(undefined);
    }
  });
  useLayoutEffect(() => followItems(keys), [keys, followItems]);

  // Looks the item up again because the list may have changed during the scroll. If the item is
  // gone, the callback is skipped but the pending mark is still cleared.
  const settle = useStableCallback((key: ListKey, result: ScrollResult) => {
    const context = getItemContext(key);
    if (context) props.onNavigateSettled?.({ ...context, result });
    setPendingKey(undefined);
  });
  const navigateToKey = async (key: ListKey, options: ScrollCommandOptions = {}): Promise<ScrollResult> => {
    if (!active) return { status: 'cancelled', reason: 'inactive' };
    const context = getItemContext(key);
    if (!context) return { status: 'not-found' };
    // If a second call takes number 2 while the first, holding 1, still waits, the first finds 2
    // at its end and leaves the pending mark to the second.
    const navigation = ++epoch.current;
    setPendingKey(key);
    setOwnKey(key);
    // The context was built before the state update, so `isActive` is overridden here;
    // `onItemClick` gets the state from before the click.
    props.onActiveKeyChange?.(key, { ...context, isActive: true });
    props.onItemClick?.(context);
    let result: ScrollResult;
    try {
      const behavior = respectMotionPreference(options.behavior ?? scrollBehavior);
      result = await props.scrollToKey(key, { ...options, align: options.align ?? scrollAlign, behavior });
    } catch (error) {
      // A thrown error becomes a result, so the pending mark is cleared on failure too and the
      // caller gets no rejection from the scroll.
      result = { status: 'failed', error };
    }
    if (navigation === epoch.current) settle(key, result);
    return result;
  };

  return {
    active,
    side,
    items,
    activeKey,
    activeIndex: indexOf(activeKey),
    hoveredKey,
    hoveredIndex: indexOf(hoveredKey),
    pendingKey,
    pendingIndex: indexOf(pendingKey),
    getItemContext,
    navigateToKey,
    setHoveredKey,
  };
}
