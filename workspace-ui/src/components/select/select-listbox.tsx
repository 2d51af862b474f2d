/*
 * Renders what an open select contains: an optional search box, the listbox, a progress or empty
 * message, and an optional footer. The search text lives here; it filters the children locally,
 * goes to `onSearch`, or both. Key presses are handed to the handlers in `keyboard`, one for each
 * region, so moving the focus is left to the owner of the list.
 */
import { classNames } from '@ui-base/text/class-names';
import { type KeyboardEvent, type ReactNode, useState } from 'react';
import type { SelectLabels } from './select-labels';
import { collectSelectOptions, filterSelectOptions } from './select-options';
import { SelectSearch } from './select-search';

/** The props of `Select` for filling and searching the list. */
export interface SelectListProps {
  /** The options, which may be nested in grouping elements. */
  children?: ReactNode;
  searchable?: boolean;
  searchPlaceholder?: string;
  /** Set to false when `onSearch` supplies the matching options. */
  filterOption?: boolean;
  /**
   * Gets the text as typed, untrimmed, and an empty string when the search is cleared.
   */
  onSearch?(query: string): void;
  /**
   * Hides the options while true, as `searching` does.
   */
  loading?: boolean;
  loadingContent?: ReactNode;
  searching?: boolean;
  searchingContent?: ReactNode;
  emptyContent?: ReactNode;
  popupFooter?: ReactNode;
  listboxClassName?: string;
}

interface SelectListboxProps extends SelectListProps {
  id: string;
  triggerId: string;
  multiple: boolean;
  labels: SelectLabels;
  /**
   * The regions need separate handlers because the same key can mean different things in a text
   * field, among the options and in the footer's controls.
   */
  keyboard: Record<'onSearchKey' | 'onListKey' | 'onFooterKey', (event: KeyboardEvent) => void>;
}

/** The content of the open list. It unmounts on close, which resets the search text. */
export function SelectListbox(props: SelectListboxProps) {
  const { id, labels, keyboard, children, loading, searching, filterOption = true, listboxClassName } = props;
  const [query, setQuery] = useState('');
  const isBusy = Boolean(loading || searching);
  // With `filterOption` false the children are shown as they come, whatever the query, since a
  // second filter could drop matches found by the host's own rules.
  const shown = filterOption ? filterSelectOptions(children, query) : children;
  // Counts options, not children, so a list left with nothing but headings is empty too. While
  // busy, nothing is reported as empty, as the options may still arrive.
  const isEmpty = !isBusy && collectSelectOptions(shown).length === 0;
  // If both flags are set, searching takes precedence over loading, for the text and the content
  // alike.
  const busyLabel = searching ? labels.searching : labels.loading;
  const busyContent = searching ? props.searchingContent : props.loadingContent;

  // The status element stays mounted even when it has no text, because screen readers announce
  // changes within an existing live region more reliably than a region that appears already
  // filled.
  return (
    <>
      {props.searchable && (
        <SelectSearch
          labels={labels}
          placeholder={props.searchPlaceholder}
          listId={id}
          query={query}
          onQuery={(next) => {
            setQuery(next);
            props.onSearch?.(next);
          }}
          onKeyDown={keyboard.onSearchKey}
        />
      )}
      <div
        role="listbox"
        id={id}
        tabIndex={-1}
        aria-labelledby={props.triggerId}
        aria-multiselectable={props.multiple || undefined}
        aria-busy={isBusy || undefined}
        className={classNames('kx-select__listbox', listboxClassName)}
        onKeyDown={keyboard.onListKey}
      >
        {!isBusy && shown}
      </div>
      {isBusy && (
        <div className="kx-select__empty" role="progressbar" aria-label={busyLabel}>
          {busyContent ?? busyLabel}
        </div>
      )}
      <div className="kx-select__empty" role="status">
        {isEmpty && (props.emptyContent ?? labels.empty)}
      </div>
      {props.popupFooter && (
        // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the controls in it
        <div className="kx-select__footer" role="presentation" onKeyDown={keyboard.onFooterKey}>
          {props.popupFooter}
        </div>
      )}
    </>
  );
}
