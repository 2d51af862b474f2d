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

/** Brings the focus into a dialog, remembers where it was before, and gives it back. */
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
  // Read once the content has gone, which may be because the panel is hidden.
  const isActive = useRef(active);
  useLayoutEffect(() => {
    isActive.current = active;
  }, [active]);
  useEffect(() => {
    if (!active) forget();
  }, [active]);

  const giveBack = (isWanted: () => boolean) => {
    const elements = [opening.current?.opener, triggerRef?.current];
    // By then the dialog is out of the page.
    queueMicrotask(() => {
      const target = elements.find((element) => element?.isConnected);
      if (target instanceof HTMLElement && isWanted()) target.focus({ preventScroll: true });
    });
  };

  return {
    content,
    /** Unless something in the dialog has it already. */
    focusFirst: () => {
      const element = content.current;
      const dialog = dialogOf(element);
      const focused = document.activeElement;
      if (!element || (focused !== dialog && dialog?.contains(focused))) return;
      const marked = initialFocusRef?.current ?? element.querySelector<HTMLElement>('[data-autofocus]');
      (marked ?? tabStops(element)[0])?.focus({ preventScroll: true });
    },
    onClosed: () => {
      if (open) return;
      giveBack(() => isActive.current);
      opening.current = undefined;
      afterClose?.();
    },
    /** A dialog may also go without closing, together with what rendered it. */
    onContentGone: () => giveBack(() => isActive.current && document.activeElement === document.body),
  };
}

const dialogOf = (content: Element | null) => content?.closest('[role="dialog"]');
