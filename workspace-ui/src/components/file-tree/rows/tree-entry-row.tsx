/*
 * Renders one file or directory row and turns clicks and keys on it into calls of the tree's
 * handlers. Labels, handlers and custom renderers come from the row context, while the row, its
 * selection and the tab stop come as props. The toggle and the expiry button sit inside the
 * clickable row, so they stop their clicks from reaching it. Up and Down are not handled here:
 * they bubble to the list, where useRowFocus moves the focus.
 */
import '@ui-base/theme/selection-bar.css';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { classNames } from '@ui-base/text/class-names';
import { type EntryRow, isSelectableRow } from '@workspace-ui/components/directory-tree/tree-row';
import {
  ChevronRightIcon,
  DocumentIcon,
  FolderIcon,
  FolderOpenIcon,
} from '@workspace-ui/icons/interface-icons';
import type { KeyboardEvent, MouseEvent } from 'react';
import { useRowSettings } from './row-context';
import { indentStyle, RowGuides } from './row-indent';
import { rowInfoOf } from './row-info';

export interface TreeEntryRowProps {
  /**
   * The memo in tree-row-group.tsx compares this object shallowly, so a rebuilt row with equal
   * fields does not render again.
   */
  row: EntryRow;
  selected: boolean;
  /** The one row that the Tab key stops at. */
  isTabStop: boolean;
}

export function TreeEntryRow({ row, selected, isTabStop }: TreeEntryRowProps) {
  const settings = useRowSettings();
  const { labels, handlers, renderRowTooltip, rowTrailingPosition } = settings;
  const isDirectory = row.type === 'directory';
  // An unknown hasChildren counts as expandable; only an explicit false swaps the toggle for a
  // spacer.
  const canExpand = isDirectory && row.hasChildren !== false;
  const { badge, description, card } = rowInfoOf(row, labels);
  // A custom tooltip replaces the card even when it renders nothing. The native title is left out
  // when there is a hover card, so that the two don't show together, but a denial is shown in any
  // case.
  const hasCard = Boolean(renderRowTooltip ? renderRowTooltip(row) : card);
  const denial = row.access === 'denied' ? labels.accessDenied : undefined;
  // The title falls back to the row's name only when the attributes leave it undefined. The
  // remaining attributes are spread after the row's handlers, so an onClick among them replaces
  // handleClick.
  const { className, style, title = row.name, ...attributes } = settings.getRowAttributes?.(row) ?? {};

  const handleClick = () => {
    if (isSelectableRow(row)) handlers.select?.(row);
    else if (!row.disabled && canExpand && settings.expandOnUnselectableClick) handlers.toggleExpand?.(row);
  };
  const handleKey = (event: KeyboardEvent) => {
    // A control inside the row takes its own keys.
    if (event.target !== event.currentTarget) return;
    if (event.key === 'Enter' || event.key === ' ') {
      // Space would otherwise scroll the page, even when the row can't be selected.
      event.preventDefault();
      if (isSelectableRow(row)) handlers.select?.(row);
    } else if (isDirectory && !row.disabled && event.key === (row.expanded ? 'ArrowLeft' : 'ArrowRight')) {
      // The expected key depends on the state: Right opens a closed directory and Left closes an
      // open one. The opposite key does nothing here.
      event.preventDefault();
      handlers.toggleExpand?.(row);
    }
  };

  // The row id attribute comes after the spread attributes, so they can't override it;
  // findRowElement and rowIdAt depend on it. The empty titles on the label and the trailing cell
  // keep the row's own title from showing over them.
  return (
    <div
      role="treeitem"
      tabIndex={isTabStop ? 0 : -1}
      aria-level={row.depth + 1}
      aria-selected={row.selectable === false ? undefined : selected}
      aria-expanded={canExpand ? row.expanded === true : undefined}
      aria-disabled={row.disabled || undefined}
      title={denial ?? (hasCard ? undefined : title)}
      onClick={handleClick}
      onKeyDown={handleKey}
      {...attributes}
      className={classNames('kx-file-tree__row kx-selection-bar', className)}
      style={{ ...indentStyle(row.depth), ...style }}
      data-file-tree-row-id={row.id}
      data-selected={selected || undefined}
      data-disabled={row.disabled || undefined}
      data-kind={row.type}
      data-trailing-position={rowTrailingPosition}
    >
      <RowGuides depth={row.depth} />
      {canExpand ? (
        <RowToggle row={row} />
      ) : (
        <span className="kx-file-tree__toggle-spacer" aria-hidden="true" />
      )}
      {settings.renderRowLeading?.(row)}
      <span className="kx-file-tree__icon-slot" aria-hidden="true">
        <RowIcon row={row} />
      </span>
      <span className="kx-file-tree__label-group" data-description={description ? true : undefined}>
        <span className="kx-file-tree__label" title={denial ?? ''}>
          {row.name}
        </span>
        {badge && <span className="kx-file-tree__shared">{badge}</span>}
        {description && <span className="kx-file-tree__description">{description}</span>}
      </span>
      {row.busy && !canExpand && <RowSpinner />}
      {row.expiresAt && <RowExpiry row={row} />}
      {row.levelLabel && <span className="kx-file-tree__level">{row.levelLabel}</span>}
      <span className="kx-file-tree__trailing" title="">
        {settings.renderRowTrailing?.(row, isTabStop)}
      </span>
    </div>
  );
}

export function RowSpinner() {
  return <span className="kx-file-tree__spinner">{useRowSettings().spinner ?? <LoadingIcon />}</span>;
}

function RowToggle({ row }: { row: EntryRow }) {
  const { labels, handlers } = useRowSettings();
  const toggle = (event: MouseEvent<HTMLElement>) => {
    // The click would otherwise go on to the row and select it as well.
    event.stopPropagation();
    // The arrow keys go on from the row, not from this button. In the sender's menu the focus stays in the text.
    const { currentTarget } = event;
    // The parent must be the row itself for this to work, so the button has to stay its direct
    // child.
    if (document.activeElement === currentTarget) currentTarget.parentElement?.focus({ preventScroll: true });
    handlers.toggleExpand?.(row);
  };
  // The name is inserted through a function, since replace would treat `$&` in a plain string as a
  // pattern.
  return (
    <button
      type="button"
      className="kx-file-tree__toggle"
      data-role="toggle"
      tabIndex={-1}
      aria-label={(row.expanded ? labels.collapse : labels.expand).replace('{name}', () => row.name)}
      aria-busy={row.busy}
      disabled={!handlers.toggleExpand || row.disabled}
      onClick={toggle}
    >
      <ChevronRightIcon
        className="kx-file-tree__chevron"
        width={12}
        height={12}
        data-expanded={row.expanded || undefined}
      />
      {row.busy && <RowSpinner />}
    </button>
  );
}

/**
 * A custom renderer that returns null or undefined falls back to the default icon.
 */
function RowIcon({ row }: { row: EntryRow }) {
  const { renderDirectoryIcon, renderRowIcon } = useRowSettings();
  if (row.type === 'file')
    return renderRowIcon?.(row) ?? <DocumentIcon className="kx-file-tree__file-icon" />;
  const Folder = row.expanded ? FolderOpenIcon : FolderIcon;
  return (
    renderDirectoryIcon?.(row, row.expanded === true) ?? (
      <Folder className="kx-file-tree__folder" width={16} height={16} data-open={row.expanded} />
    )
  );
}

function RowExpiry({ row }: { row: EntryRow }) {
  const { openRetentionSettings } = useRowSettings().handlers;
  // Without a handler for the retention settings, the expiry is plain text and a click on it
  // counts as a click on the row.
  if (!openRetentionSettings) return <span className="kx-file-tree__expiry">{row.expiresAt}</span>;
  const open = (event: MouseEvent) => {
    event.stopPropagation();
    openRetentionSettings(row.uri);
  };
  return (
    <button type="button" className="kx-file-tree__expiry kx-file-tree__expiry-action" onClick={open}>
      {row.expiresAt}
    </button>
  );
}
