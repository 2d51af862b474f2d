import { focusWhenLoaded } from '@ui-base/controls/focus-when-loaded';
import { type RefCallback, useRef, useState } from 'react';

/** Keeps the keyboard focus inside the console when the focused element goes away. */
export function useCommandFocus() {
  const panelRef = useRef<HTMLDivElement>(null);
  const inputRef = useRef<HTMLTextAreaElement>(null);

  const [focus] = useState(() => {
    const focusCommandInput = () => inputRef.current?.focus({ preventScroll: true });

    /** Moves the focus to the command mode if it was lost with an element that is being removed or hidden. */
    const rescueFocus = (from: HTMLElement | null) => {
      const focused = document.activeElement;
      if (!focused || !from?.contains(focused)) return;
      // Wait until React has committed the change.
      queueMicrotask(() => {
        const isLost = !isShown(focused) && [null, document.body, focused].includes(document.activeElement);
        if (isLost) focusInput(panelRef.current);
      });
    };

    const rescueRef: RefCallback<HTMLElement> = (element) => () => rescueFocus(element);

    return { panelRef, inputRef, rescueRef, rescueFocus, focusCommandInput };
  });
  return focus;
}

/** Moves the focus to the input of a mode's panel. */
export function focusInput(panel: HTMLElement | null): void {
  const inputs = () =>
    panel?.querySelectorAll<HTMLElement>('textarea:not(:disabled), [contenteditable="true"]') ?? [];
  if (panel) focusWhenLoaded(panel, () => [...inputs()].find(isShown));
}

const isShown = (element: Element) => element.isConnected && !element.closest('[hidden]');
