/*
 * Moves focus through an open select by looking up its parts in the panel's DOM each time a key
 * arrives. Every key handler goes through the keys wrapper, which deals with Escape first, and
 * each one covers a single area: trigger, search box, option list or footer. An arrow key on a
 * closed trigger only records which end to start from, and onReady uses that record once the
 * popover can take focus.
 */
import { consumeKey, isUnhandledEscape } from '@ui-base/controls/floating/escape-layers';
import { tabStops } from '@ui-base/controls/floating/tab-order';
import { type KeyboardEvent, type RefObject, useRef, useState } from 'react';
import { createTypeAhead } from './type-ahead';

type End = 'first' | 'last';

interface SelectKeyboardOptions {
  panel: RefObject<HTMLElement | null>;
  open: boolean;
  setOpen(open: boolean): void;
  /** Closes the list and focuses the trigger. */
  close(): void;
}

/** Handles keyboard navigation between the trigger, search box, options and footer. */
export function useSelectKeyboard({ panel, open, setOpen, close }: SelectKeyboardOptions) {
  // One matcher is kept across renders, since it remembers the letters typed so far.
  const [findByText] = useState(() => createTypeAhead());
  const pendingEnd = useRef<End>('first');

  const listbox = () => panel.current?.querySelector<HTMLElement>('[role="listbox"]');
  const searchInput = () => panel.current?.querySelector<HTMLElement>('.kx-select__search input');
  const footer = () => panel.current?.querySelector('.kx-select__footer');
  const options = () => [
    ...(listbox()?.querySelectorAll<HTMLElement>('[role="option"]:not(:disabled)') ?? []),
  ];

  // A selected option wins over the requested end. With no enabled options the listbox itself
  // takes focus, so keys still reach the list.
  const focusOption = (end: End) => {
    const all = options();
    const selected = all.find((option) => option.matches('[aria-selected="true"]'));
    focusInView(selected ?? all.at(end === 'first' ? 0 : -1) ?? listbox());
  };

  /** Handlers skip keys that were already handled, except Escape, which always closes. */
  const keys = (handle: (event: KeyboardEvent) => void) => (event: KeyboardEvent) => {
    // Keys pressed during input method composition belong to the text being composed.
    if (event.defaultPrevented || event.nativeEvent.isComposing) return;
    if (open && isUnhandledEscape(event)) {
      consumeKey(event);
      close();
    } else handle(event);
  };

  const onTriggerKey = keys((event) => {
    const end = event.key === 'ArrowUp' ? 'last' : 'first';
    // Tab isn't prevented, so the browser still moves focus onward.
    if (event.key === 'Tab') setOpen(false);
    if (!['ArrowDown', 'ArrowUp', 'Enter', ' '].includes(event.key)) return;
    // Without this, Enter would also click the button and toggle the list a second time.
    event.preventDefault();
    if (!open) {
      pendingEnd.current = end;
      setOpen(true);
    } else if (event.key.startsWith('Arrow')) focusOption(end);
    else close();
  });

  const onSearchKey = keys((event) => {
    const { key, shiftKey } = event;
    if (!['ArrowDown', 'ArrowUp', 'Tab', 'Enter'].includes(key)) return;
    // Enter is swallowed here, so it neither picks an option nor submits a surrounding form.
    event.preventDefault();
    if (key === 'Tab' && shiftKey) close();
    else if (key !== 'Enter') focusOption(key === 'ArrowUp' ? 'last' : 'first');
  });

  const onListKey = keys((event) => {
    if (event.key === 'Tab') leaveList(event);
    else if (!event.altKey && !event.ctrlKey && !event.metaKey) moveInList(event);
  });

  const leaveList = (event: KeyboardEvent) => {
    const next = event.shiftKey ? searchInput() : footer() && tabStops(footer()!)[0];
    // Closing focuses the trigger, so Tab continues from there.
    if (!next) return close();
    event.preventDefault();
    next.focus();
  };

  const moveInList = (event: KeyboardEvent) => {
    const { key } = event;
    const all = options();
    // The index is -1 when the listbox itself has focus, so ArrowDown then goes to the first
    // option.
    const index = all.indexOf(event.target as HTMLElement);
    const targets: Record<string, HTMLElement | null | undefined> = {
      Home: all[0],
      End: all.at(-1),
      ArrowDown: all[index + 1],
      ArrowUp: index > 0 ? all[index - 1] : searchInput(),
    };
    if (key === 'Enter' || key === ' ') all[index]?.click();
    else if (key in targets) focusInView(targets[key]);
    else if (key.length === 1) {
      const texts = all.map((option) => option.textContent);
      // No match gives index -1, which reads as undefined and leaves focus where it is.
      focusInView(all[findByText(key, texts, index)]);
    } else return;
    event.preventDefault();
  };

  const onFooterKey = keys((event) => {
    const stops = tabStops(event.currentTarget);
    if (event.key !== 'Tab') return;
    // The default isn't prevented: close focuses the trigger and Tab then continues from there.
    if (!event.shiftKey && event.target === stops.at(-1)) close();
    if (event.shiftKey && event.target === stops[0]) {
      event.preventDefault();
      focusOption('last');
    }
  });

  const onReady = () => {
    const input = searchInput();
    if (input) input.focus({ preventScroll: true });
    else focusOption(pendingEnd.current);
    // The reset makes a later opening by mouse start at the first option.
    pendingEnd.current = 'first';
  };

  return { onTriggerKey, onSearchKey, onListKey, onFooterKey, onReady };
}

function focusInView(element: HTMLElement | null | undefined): void {
  element?.focus({ preventScroll: true });
  element?.scrollIntoView?.({ block: 'nearest' });
}
