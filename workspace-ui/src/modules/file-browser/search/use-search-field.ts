/*
 * Supplies the behaviour of the search input in two hooks whose props are spread onto the same
 * element. One turns typing into a query, the other moves an active index through the hits and
 * opens or retries on Enter. Both hold back while an input method is composing text.
 */
import type { SearchHit } from '@workspace-ui/server/search';
import { type ComponentProps, type KeyboardEvent, useEffect, useState } from 'react';

const DEBOUNCE_MS = 400;

/** The field's text, and the query that follows it after a pause. The query is empty while the user is typing. */
export function useSearchField(open: boolean) {
  const [draft, setDraft] = useState('');
  const [committed, setCommitted] = useState('');
  const [isComposing, setComposing] = useState(false);

  useEffect(() => {
    // Each change of the draft clears the previous timer, so the pause counts from the last
    // keystroke.
    if (!open || isComposing) return;
    const timer = setTimeout(() => setCommitted(draft), DEBOUNCE_MS);
    return () => clearTimeout(timer);
  }, [open, isComposing, draft]);

  // Compared trimmed: after "foo" is committed, "foo " keeps the query, while "foob" empties it
  // until the timer fires.
  const isPending = !isComposing && draft.trim() !== committed.trim();
  const inputProps: ComponentProps<'input'> = {
    value: draft,
    onChange: (event) => setDraft(event.target.value),
    onCompositionStart: () => setComposing(true),
    onCompositionEnd: (event) => {
      // Takes the final text from the element, so that the timer set once composing ends commits
      // the composed text.
      setDraft(event.currentTarget.value);
      setComposing(false);
    },
  };
  const isBlank = draft.trim() === '';
  return {
    query: isPending || isComposing ? '' : committed.trim(),
    isBlank,
    isWaiting: isPending && !isBlank,
    isComposing,
    inputProps,
  };
}

interface NavigationOptions {
  hits: readonly SearchHit[];
  listId: string;
  isComposing: boolean;
  onOpen(hit: SearchHit): void;
  /** Present while the search has failed. */
  onRetry?(): void;
}

/** Moves through the hits with the keyboard while the focus stays in the field. */
export function useResultNavigation({ hits, listId, isComposing, onOpen, onRetry }: NavigationOptions) {
  const [active, setActive] = useState({ hits, index: 0 });
  // An index stored for another hits array counts as 0, so new results start at the first row
  // without an effect.
  const activeIndex = active.hits === hits ? active.index : 0;
  const activeHit = hits[activeIndex];
  const activate = (index: number) => setActive({ hits, index });

  const onKeyDown = (event: KeyboardEvent) => {
    if (isComposing || event.nativeEvent.isComposing) {
      // This Escape cancels the composition, and must not close the dialog.
      if (event.key === 'Escape') event.stopPropagation();
    } else if (event.key === 'Enter') {
      event.preventDefault();
      // An active hit takes precedence, so Enter retries a failed search only if no hits are left
      // on display.
      if (activeHit) onOpen(activeHit);
      else onRetry?.();
    } else if (activeHit && (event.key === 'ArrowDown' || event.key === 'ArrowUp')) {
      event.preventDefault();
      // Wraps at both ends. With 3 hits, up from 0 gives (0 + 2) % 3 = 2 and down from 2 gives 0.
      // The activeHit check rules out an empty list.
      const next = (activeIndex + (event.key === 'ArrowDown' ? 1 : hits.length - 1)) % hits.length;
      activate(next);
      document.getElementById(`${listId}-${next}`)?.scrollIntoView({ block: 'nearest' });
    }
  };

  const inputProps: ComponentProps<'input'> = {
    role: 'combobox',
    'aria-autocomplete': 'list',
    'aria-expanded': activeHit !== undefined,
    'aria-controls': activeHit && listId,
    'aria-activedescendant': activeHit && `${listId}-${activeIndex}`,
    onKeyDown,
  };
  return { activeIndex, activate, inputProps };
}
