import { tabStops } from '@ui-base/controls/floating/tab-order';
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';

interface DialogFocusOptions {
  open: boolean;
  /** False while the panel around the dialog is hidden. */
  active: boolean;
  initialFocusRef?: RefObject<HTMLElement | null>;
  triggerRef?: RefObject<HTMLElement | null>;
  afterClose?(): void;
}

/** Moves the focus into a dialog and restores it on close. */
export function useDialogFocus(options: DialogFocusOptions) {
  const { open, active, initialFocusRef, triggerRef, afterClose } = options;
  const content = useRef<HTMLDivElement>(null);
  const opening = useRef<{ opener: Element | null }>(undefined);

  useLayoutEffect(() => {
    if (!open || !active) return;
    const focused = document.activeElement;
    const isOwn = dialogOf(content.current)?.contains(focused);
    opening.current = { opener: focused === document.body || isOwn ? null : focused };
  }, [open, active]);

  const forget = useEffectEvent(() => {
    const wasClosing = !open && opening.current;
    opening.current = undefined;
    if (wasClosing) afterClose?.();
  });
  // Read after the content unmounts, which may happen in a hidden panel.
  const isActive = useRef(active);
  useLayoutEffect(() => {
    isActive.current = active;
  }, [active]);

  const giveBack = (isWanted: () => boolean) => {
    const elements = [opening.current?.opener, triggerRef?.current];
    // Wait until the dialog has left the DOM.
    queueMicrotask(() => {
      const target = elements.find((element) => element?.isConnected);
      if (target instanceof HTMLElement && isWanted()) target.focus({ preventScroll: true });
    });
  };

  /** Focuses the first control, unless the focus is already inside the dialog. */
  const focusFirst = () => {
    const element = content.current;
    const dialog = dialogOf(element);
    const focused = document.activeElement;
    if (!element || (focused !== dialog && dialog?.contains(focused))) return;
    const marked = initialFocusRef?.current ?? element.querySelector<HTMLElement>('[data-autofocus]');
    (marked ?? tabStops(element)[0])?.focus({ preventScroll: true });
  };
  const focusShownAgain = useEffectEvent(() => open && focusFirst());
  useEffect(() => {
    if (active) focusShownAgain();
    else forget();
  }, [active]);

  return {
    content,
    focusFirst,
    onClosed: () => {
      if (open) return;
      giveBack(() => isActive.current);
      opening.current = undefined;
      afterClose?.();
    },
    /** A dialog may also unmount with its parent, without being closed. */
    onContentGone: () => giveBack(() => isActive.current && document.activeElement === document.body),
  };
}

const dialogOf = (content: Element | null) => content?.closest('[role="dialog"]');
