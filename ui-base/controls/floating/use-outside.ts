import { type RefObject, type SyntheticEvent, useEffect, useEffectEvent, useRef } from 'react';

/**
 * Reports a press or focus outside an open surface and its anchor. Spread the result on the surface, so that
 * dialogs and menus portalled from it count as inside.
 */
export function useOutside(
  open: boolean,
  elements: readonly RefObject<Element | null>[],
  onOutside: (event: MouseEvent | FocusEvent) => void,
  { focus = true }: { focus?: boolean } = {},
) {
  const inside = useRef<Event>(undefined);
  const check = useEffectEvent((event: MouseEvent | FocusEvent) => {
    const target = event.target as Node;
    const isInside = event === inside.current || elements.some(({ current }) => current?.contains(target));
    if (!isInside) onOutside(event);
  });

  useEffect(() => {
    if (!open) return;
    const listen = (event: MouseEvent | FocusEvent) => check(event);
    document.addEventListener('mousedown', listen);
    if (focus) document.addEventListener('focusin', listen);
    return () => {
      document.removeEventListener('mousedown', listen);
      document.removeEventListener('focusin', listen);
    };
  }, [open, focus]);

  const mark = ({ nativeEvent }: SyntheticEvent) => {
    inside.current = nativeEvent;
  };
  return { onMouseDown: mark, onFocus: mark };
}
