/*
 * Shows the search field and the tree, and turns clicks into a new selection or query for the
 * caller. Rows and checkboxes both end in `choose`, which works out the next selection and passes
 * it to `onChange`. Most handlers are wrapped by `byUser`, so that the automatic reveal stops
 * before the user's action takes effect. The marks in the tree come from `chosenRows`, not from
 * state kept here.
 */
import '@ui-base/theme/visually-hidden.css';
import { Button } from '@ui-base/controls/primitives/button';
import { Checkbox } from '@workspace-ui/components/checkbox/checkbox';
import { type EntryRow, isEntryRow, isSelectableRow } from '@workspace-ui/components/directory-tree/tree-row';
import { TextInput } from '@workspace-ui/components/fields/text-input';
import { FileTree } from '@workspace-ui/components/file-tree/file-tree';
import type { FileTreeHandle, FileTreeOperations } from '@workspace-ui/components/file-tree/file-tree-props';
import { CheckIcon, SearchIcon } from '@workspace-ui/icons/interface-icons';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { useEffect, useRef } from 'react';
import type { ContextPickerLabels } from './context-picker-labels';
import type { ContextPickerContentProps } from './context-picker-props';
import { type ContextReference, isSameReference } from './context-reference';
import { usePickerReveal } from './use-picker-reveal';

interface PickerTreePanelProps {
  picker: ContextPickerContentProps;
  text: ContextPickerLabels;
  /**
   * May hold items that have no row yet. `choose` builds on this list, not on `chosenRows`, so
   * those items aren't lost.
   */
  selection: ContextReference[];
  chosenRows: EntryRow[];
  isBlocked: boolean;
}

/** The picker's search field and tree. Whatever the user does here ends the reveal of the initial selection. */
export function PickerTreePanel({ picker, text, selection, chosenRows, isBlocked }: PickerTreePanelProps) {
  const { multiple, query = '', onQueryChange, onChange, operations } = picker;
  const tree = useRef<FileTreeHandle>(null);
  const input = useRef<HTMLInputElement>(null);
  const stopReveal = usePickerReveal(picker, tree);
  // The tree marks rows by id, while the selection is kept by address.
  const chosenIds = chosenRows.map(({ id }) => id);

  // Without a search field the keyboard starts in the tree, which has no rows yet when the dialog opens.
  const panel = useRef<HTMLDivElement>(null);
  // An undefined `isReady` counts as ready. The value turns true when the rows arrive, and that
  // change runs the effect below.
  const startsInTree = !onQueryChange && picker.isReady !== false;
  // Focuses the one row that is the tree's tab stop. Without such a row nothing happens.
  useEffect(() => {
    if (startsInTree)
      panel.current
        ?.querySelector<HTMLElement>('[role="treeitem"][tabindex="0"]')
        ?.focus({ preventScroll: true });
  }, [startsInTree]);

  // Wraps a handler so that the reveal ends first, even if the caller gave no handler. The comma
  // in `<Value,>` keeps the type parameter from being read as a JSX tag.
  const byUser =
    <Value,>(action: ((value: Value) => unknown) | undefined) =>
    (value: Value) => {
      stopReveal();
      return action?.(value);
    };
  const search = byUser(onQueryChange);
  // The reveal ends even when the row turns out to be blocked or not selectable, since the wrapper
  // runs before this check.
  const choose = byUser((row: EntryRow) => {
    if (isBlocked || !isSelectableRow(row)) return;
    const item = { uri: row.uri, name: row.name, type: row.type };
    const others = selection.filter((other) => !isSameReference(other, item));
    // In single mode a second click on the chosen row keeps it chosen. In multiple mode a click
    // toggles: from `[a, b]`, clicking `b` leaves one other, fewer than two, so `[a]` is passed
    // on. Clicking `c` leaves both, so `c` is added at the end.
    if (!multiple) onChange([item]);
    else onChange(others.length < selection.length ? others : [...selection, item]);
  });
  // `retry` is passed on unwrapped, so loading a failed folder again doesn't end the reveal.
  const treeOperations: FileTreeOperations = {
    select: choose,
    toggleExpand: byUser(operations?.toggleExpand),
    loadMore: byUser(operations?.loadMore),
    retry: operations?.retry,
  };

  // Rows with `selectable` false get no checkbox. The click is stopped here because the row would
  // otherwise handle it too and toggle the entry back. The box stays out of the tab order, which
  // belongs to the rows.
  const renderCheckbox = (row: EntryRow) =>
    row.selectable !== false && (
      <Checkbox
        checked={chosenIds.includes(row.id)}
        disabled={isBlocked || row.disabled}
        inputTabIndex={-1}
        onClick={(event) => event.stopPropagation()}
        onChange={() => choose(row)}
      >
        <span className="kx-visually-hidden">{row.name}</span>
      </Checkbox>
    );
  // Multiple mode has its checkboxes, so the check mark is added in single mode only, after
  // whatever the caller draws there.
  const renderTrailing = (row: EntryRow, isTabStop: boolean) => {
    const own = picker.renderRowTrailing?.(row, isTabStop);
    if (multiple || !chosenIds.includes(row.id)) return own;
    return (
      <>
        {own}
        <CheckIcon className="kx-context-picker__check" width={14} height={14} />
      </>
    );
  };
  const clearButton = query && (
    <Button
      variant="text"
      size="small"
      aria-label={text.clearSearch}
      disabled={isBlocked}
      onClick={() => {
        // Emptying the query also removes this button, so the focus is moved to the field instead
        // of being lost with it.
        search('');
        input.current?.focus();
      }}
    >
      <RemoveIcon width={12} height={12} aria-hidden="true" />
    </Button>
  );

  // While blocked, the tree gets no operations at all, so folders can't be opened either. Its own
  // search and refresh are switched off; the search field here does that work through the caller.
  // Only one of `selectedId` and `selectedIds` is set, depending on the mode.
  return (
    <div ref={panel} className="kx-context-picker__panel">
      {onQueryChange && (
        <TextInput
          ref={input}
          type="search"
          autoFocus
          className="kx-context-picker__search"
          value={query}
          placeholder={text.search}
          aria-label={text.search}
          disabled={isBlocked}
          prefix={<SearchIcon />}
          suffix={clearButton}
          suffixAriaHidden={false}
          onChange={(event) => search(event.target.value)}
        />
      )}
      <FileTree
        ref={tree}
        className="kx-context-picker__tree"
        aria-label={picker.title ?? text.search}
        rows={picker.rows}
        rootOrder={picker.rootOrder}
        search={false}
        refresh={false}
        loading={picker.loading}
        isReady={picker.isReady}
        loadingFallback={picker.loadingFallback}
        errorFallback={picker.errorFallback}
        emptyFallback={picker.emptyFallback ?? <p className="kx-context-picker__empty">{text.empty}</p>}
        selectedId={multiple ? undefined : chosenIds[0]}
        selectedIds={multiple ? chosenIds : undefined}
        operations={isBlocked ? undefined : treeOperations}
        getRowAttributes={(row) =>
          isEntryRow(row)
            ? { 'aria-label': row.name, 'aria-disabled': isBlocked || row.disabled || undefined }
            : undefined
        }
        renderRowIcon={picker.renderRowIcon}
        renderRowTooltip={picker.renderRowTooltip}
        renderRowLeading={multiple ? renderCheckbox : undefined}
        renderRowTrailing={renderTrailing}
      />
      {picker.slots?.treeFooter}
    </div>
  );
}
