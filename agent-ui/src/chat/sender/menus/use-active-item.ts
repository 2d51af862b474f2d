import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import type { MenuListHandle } from './menu-config';

interface ActiveItemOptions {
  ref: Ref<MenuListHandle> | undefined;
  /** The indexes of the items that can be chosen. */
  enabled: number[];
  /** The first item becomes active again whenever this changes. */
  resetKey: string;
  /** Whether the arrow keys and Enter are consumed even when nothing can be chosen. */
  alwaysConsumes?: boolean;
  accept(index: number): void;
}

/** Keeps a menu's active item, moves it by keyboard and scrolls it into view. */
export function useActiveItem({ ref, enabled, resetKey, alwaysConsumes = false, accept }: ActiveItemOptions) {
  const listRef = useRef<HTMLDivElement>(null);
  const [chosen, setChosen] = useState({ resetKey, index: -1 });
  if (chosen.resetKey !== resetKey) setChosen({ resetKey, index: -1 });
  const active = enabled.includes(chosen.index) ? chosen.index : enabled[0];
  const activate = (index: number) => setChosen({ resetKey, index });

  useImperativeHandle(ref, () => ({
    onKeyDown({ key }) {
      if (key !== 'Enter' && key !== 'ArrowDown' && key !== 'ArrowUp') return false;
      if (active === undefined) return alwaysConsumes;
      if (key === 'Enter') accept(active);
      else activate(enabled.at((enabled.indexOf(active) + (key === 'ArrowDown' ? 1 : -1)) % enabled.length)!);
      return true;
    },
  }));

  useEffect(() => {
    const list = listRef.current;
    const item = list?.querySelector(`[data-cmd-index="${active}"]`) ?? list?.children[active ?? 0];
    item?.scrollIntoView({ block: 'nearest' });
  }, [active]);

  const handlersOf = (index: number) => ({
    onMouseDown(event: { preventDefault(): void }) {
      // The editor keeps its focus and selection.
      event.preventDefault();
      if (enabled.includes(index)) accept(index);
    },
    onMouseEnter() {
      if (enabled.includes(index)) activate(index);
    },
  });
  return { listRef, active, handlersOf };
}
