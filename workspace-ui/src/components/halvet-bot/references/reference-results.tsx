/*
 * Draws the rows of a reference source as a tree and turns clicks on them into picks, expansions
 * and requests. The active row and the guarded requests come from useReferencePicker, which also
 * handles the keyboard, so mouse and keys share the same retry and loadMore. A source error
 * replaces the whole tree.
 */
import './reference-picker.css';
import { Button } from '@ui-base/controls/primitives/button';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import {
  type EntryRow,
  isEntryRow,
  isSelectableRow,
  type TreeRow,
} from '@workspace-ui/components/directory-tree/tree-row';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { FileTree } from '@workspace-ui/components/file-tree/file-tree';
import { MoreExistsRow } from '@workspace-ui/components/more-exists-row/more-exists-row';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import type { BotTexts } from '../texts/halvet-bot-texts';
import { type ReferencePickerOptions, useReferencePicker } from './use-reference-picker';

interface ReferenceResultsProps extends ReferencePickerOptions {
  id?: string;
  texts: BotTexts;
}

/**
 * Directories get no icon from here.
 */
const renderFileIcon = (row: EntryRow) =>
  row.type === 'file' ? FileTypeIcon(row.name, { size: 14 }) : undefined;
const noTooltip = () => false;

/** The tree of a reference picker. The focus stays in the editor or the search field that drives it. */
export function ReferenceResults({ id, texts, ...options }: ReferenceResultsProps) {
  const { source, onPick } = options;
  // The hook must run before the error branch returns. Hooks need the same order in every render,
  // and Enter can then still retry while the error is shown.
  const { treeRef, rows, active, retry, loadMore } = useReferencePicker(options);

  if (source.error) {
    return (
      <div id={id} className="kx-halvet-bot__reference-error">
        <span role="alert">{source.error}</span>
        {source.onRetry && (
          <Button size="small" onClick={() => void retry()}>
            {texts.retry}
          </Button>
        )}
      </div>
    );
  }
  // The tree marks its selected entry through selectedId. Rows that aren't entries, such as "load
  // more", need a class of their own to show that they are active.
  const rowAttributes = (row: TreeRow) => ({
    title: '',
    className: row === active && !isEntryRow(row) ? 'kx-halvet-bot__reference-active' : undefined,
  });
  // The empty state is left out if the source has more matches than its rows hold. With no rows
  // but hasMore set, "nothing found" would be wrong, and the row below the tree says that more
  // exists.
  return (
    <>
      <FileTree
        ref={treeRef}
        id={id}
        className="kx-halvet-bot__reference-results"
        aria-label={texts.reference}
        rows={rows}
        selectedId={active?.id}
        isReady={!source.isLoading}
        search={false}
        refresh={false}
        rowTrailingPosition="row-end"
        expandOnUnselectableClick
        operations={{
          // The check keeps a row that can't be selected from being picked.
          select: (row) => isSelectableRow(row) && onPick(row),
          // Expanding goes straight to the source, without the guard against repeated requests
          // that loading and retrying have.
          toggleExpand: (row) => source.onExpand?.(row.uri),
          // The parent names the directory whose children are continued, and it is also the key
          // that blocks a second request while one is pending.
          loadMore: (row) => loadMore(row.parentId),
          retry: (row) => retry(row.parentId),
        }}
        labels={{ expand: texts.expandReference, collapse: texts.collapseReference }}
        loadingFallback={<LoadingNote text={texts.loading} />}
        emptyFallback={
          !source.hasMore && <EmptyState size="compact" illustration="search" title={texts.emptyReferences} />
        }
        getRowAttributes={rowAttributes}
        renderRowIcon={renderFileIcon}
        renderRowTooltip={noTooltip}
      />
      {source.hasMore && <MoreExistsRow />}
    </>
  );
}
