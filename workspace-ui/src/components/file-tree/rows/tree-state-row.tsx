/*
 * Renders the rows that stand for a state of a directory instead of an entry: loading, empty, more
 * to load, or an error. The kind of the row picks the content, and the buttons call the retry and
 * loadMore handlers from the row context. The set of announced errors in that context outlives the
 * single rows, so an error is not announced again when its row is mounted anew.
 */
import { Button } from '@ui-base/controls/primitives/button';
import type { StateRow } from '@workspace-ui/components/directory-tree/tree-row';
import { AlertIcon } from '@workspace-ui/components/error-content/alert-icon';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { useEffect, useState } from 'react';
import { useRowSettings } from './row-context';
import { indentStyle, RowGuides } from './row-indent';
import { RowSpinner } from './tree-entry-row';

/**
 * The row has no tabIndex, and the arrow keys pass it by, since useRowFocus stops only at entries.
 * Its button is reached with Tab.
 */
export function TreeStateRow({ row }: { row: StateRow }) {
  const { labels, getRowAttributes } = useRowSettings();
  const { className = '', style, ...attributes } = getRowAttributes?.(row) ?? {};
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the row's own button takes the focus
    <div
      role="treeitem"
      aria-level={row.depth + 1}
      aria-selected={false}
      aria-busy={row.kind === 'loading' || row.loading || undefined}
      {...attributes}
      className={`kx-file-tree__state-row kx-file-tree__state-row--${row.kind} ${className}`.trim()}
      style={{ ...indentStyle(row.depth), ...style }}
      data-file-tree-row-id={row.id}
    >
      <RowGuides depth={row.depth} />
      <span className="kx-file-tree__toggle-spacer" aria-hidden="true" />
      {row.kind === 'loading' && <span className="kx-file-tree__muted">{labels.loading}</span>}
      {row.kind === 'empty' && <span className="kx-file-tree__empty-directory">{labels.emptyDirectory}</span>}
      {row.kind === 'load-more' && <LoadMoreButton row={row} />}
      {row.kind === 'error' && <TreeError row={row} size="inline" />}
    </div>
  );
}

export function TreeError({ row, size }: { row: StateRow; size: 'inline' | 'compact' }) {
  const { labels, handlers, announcedErrors } = useRowSettings();
  // Without this handler the error is shown with no button.
  const { retry } = handlers;
  // Changes elsewhere in the tree can mount a row anew, which would announce its error again.
  const [isNew] = useState(() => !announcedErrors.has(row.id));
  // The id is added after the render that read the set. The state above keeps its first answer, so
  // later renders don't turn the alert into a group. `void` drops the Set that add returns, as an
  // effect may return only a cleanup function.
  useEffect(() => void announcedErrors.add(row.id), [announcedErrors, row.id]);
  return (
    <ErrorContent
      size={size}
      role={isNew ? 'alert' : 'group'}
      illustration={size === 'inline' ? <AlertIcon /> : undefined}
      title={labels.error}
      details={row.message === labels.error ? undefined : row.message}
      actions={
        retry && (
          <Button
            size="small"
            variant={size === 'inline' ? 'text' : 'secondary'}
            className={size === 'inline' ? 'kx-file-tree__action' : undefined}
            onClick={() => retry(row)}
          >
            {labels.retry}
          </Button>
        )
      }
    />
  );
}

/**
 * While loading, the button is only marked as disabled for assistive technology and still receives
 * clicks, so onClick checks row.loading itself to avoid a second request. It is truly disabled
 * only when there is no loadMore handler.
 */
function LoadMoreButton({ row }: { row: StateRow }) {
  const { labels, handlers } = useRowSettings();
  return (
    <>
      <Button
        size="small"
        variant="text"
        className="kx-file-tree__action"
        disabled={!handlers.loadMore}
        // A disabled button would lose the keyboard focus.
        aria-disabled={row.loading}
        onClick={() => row.loading || handlers.loadMore?.(row)}
      >
        {row.loading ? labels.loading : labels.loadMore}
      </Button>
      {row.loading && <RowSpinner />}
    </>
  );
}
