import { type RefObject, type SyntheticEvent, useEffect, useEffectEvent, useRef } from 'react';

/**
 * Tells when a press, or the focus, lands outside an open surface and its anchor. What is returned goes on the
 * surface: through it a dialog or menu that the surface opened counts as inside, wherever in the page it is drawn.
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
