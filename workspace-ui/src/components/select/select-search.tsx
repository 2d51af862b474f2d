/*
 * Renders the search field of an open list, with a clear button while there is text. The query
 * belongs to the parent and changes through `onQuery`. Keys go on to the parent's `onKeyDown`,
 * except those needed to move between the field and the clear button or to press it.
 */
import { TextInput } from '@workspace-ui/components/fields/text-input';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { type KeyboardEvent, useRef } from 'react';
import type { SelectLabels } from './select-labels';

interface SelectSearchProps {
  labels: SelectLabels;
  placeholder?: string;
  listId: string;
  query: string;
  onQuery(query: string): void;
  onKeyDown(event: KeyboardEvent): void;
}

export function SelectSearch({ labels, placeholder, listId, query, onQuery, onKeyDown }: SelectSearchProps) {
  const input = useRef<HTMLInputElement>(null);
  const clear = useRef<HTMLButtonElement>(null);
  // Without `preventDefault`, the browser would carry out its own Tab move from the newly focused
  // element and skip past it.
  const moveTo = (event: KeyboardEvent, element: HTMLElement | null) => {
    event.preventDefault();
    element?.focus();
  };
  return (
    <search className="kx-select__search" aria-label={labels.search}>
      <TextInput
        ref={input}
        type="search"
        className="kx-select__search-input"
        aria-label={labels.search}
        aria-controls={listId}
        placeholder={placeholder ?? labels.search}
        autoComplete="off"
        value={query}
        onChange={(event) => onQuery(event.target.value)}
        onKeyDown={(event) => {
          // The clear button exists only while there is a query; with an empty field, Tab goes to
          // the parent's handler like other keys.
          if (event.key === 'Tab' && !event.shiftKey && query) moveTo(event, clear.current);
          else onKeyDown(event);
        }}
        suffixAriaHidden={false}
        suffix={
          query && (
            <button
              ref={clear}
              type="button"
              className="kx-select__clear"
              aria-label={labels.clear}
              onClick={() => {
                onQuery('');
                // Clearing the query removes this button, so the focus must go to the field or it
                // would be lost.
                input.current?.focus();
              }}
              onKeyDown={(event) => {
                // Shift+Tab returns to the field. Enter and Space are kept from the parent so that
                // they just press the button; the rest, such as the arrow keys, act as they do in
                // the field.
                if (event.key === 'Tab' && event.shiftKey) moveTo(event, input.current);
                else if (event.key !== 'Enter' && event.key !== ' ') onKeyDown(event);
              }}
            >
              <RemoveIcon aria-hidden="true" />
            </button>
          )
        }
      />
    </search>
  );
}
