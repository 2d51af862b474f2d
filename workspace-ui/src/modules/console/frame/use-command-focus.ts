import { type RefCallback, useRef, useState } from 'react';

/** Keeps the keyboard focus inside the console when the command view loads or the focused element goes away. */
export function useCommandFocus() {
  const panelRef = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLTextAreaElement>(null);

  const [focus] = useState(() => {
    /** Returns whether the input took the focus. */
    const focusCommandInput = (): boolean => {
      const element = input.current;
      if (!element || element.disabled || element.readOnly || !isShown(element)) return false;
      element.focus({ preventScroll: true });
      return document.activeElement === element;
    };

    const inputRef: RefCallback<HTMLTextAreaElement> = (element) => {
      input.current = element;
      if (element && document.activeElement === panelRef.current) focusCommandInput();
    };

    /** Moves the focus to the command mode if it was lost with an element that is being removed or hidden. */
    const rescueFocus = (from: HTMLElement | null) => {
      const focused = document.activeElement;
      if (!focused || !from?.contains(focused)) return;
      // Wait until React has committed the change.
      queueMicrotask(() => {
        const panel = panelRef.current;
        const isLost = !isShown(focused) && [null, document.body, focused].includes(document.activeElement);
        if (isLost && !focusCommandInput() && panel && isShown(panel)) panel.focus({ preventScroll: true });
      });
    };

    const rescueRef: RefCallback<HTMLElement> = (element) => () => rescueFocus(element);

    return { panelRef, inputRef, rescueRef, rescueFocus, focusCommandInput };
  });
  return focus;
}

const isShown = (element: Element) => element.isConnected && !element.closest('[hidden]');
