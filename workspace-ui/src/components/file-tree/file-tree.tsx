/*
 * Turns the host's flat rows into a tree with its controls, or shows a loading, empty or error
 * state in place of the rows. The rows are put in order first, and the operations and callbacks
 * are joined into handlers. These reach the rows through a context, together with the labels and
 * render options. The selection goes to the row list as a prop instead, so selecting another row
 * leaves the context value alone.
 */
import './file-tree.css';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { useShallowStable } from '@ui-base/state/use-shallow-stable';
import { classNames } from '@ui-base/text/class-names';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { withMonitoring } from '@workspace-ui/monitoring/with-monitoring';
import { useEffect, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { fileTreeLabels } from './file-tree-labels';
import type { FileTreeProps } from './file-tree-props';
import { orderRootSections } from './root-order';
import { RowContext, type RowSettings } from './rows/row-context';
import { findRowElement } from './rows/row-elements';
import { TreeRows } from './rows/tree-rows';
import { TreeError } from './rows/tree-state-row';
import { TreeControls } from './tree-controls';
import { useTrailingOverlap } from './use-trailing-overlap';
import { useTreeOperations } from './use-tree-operations';

/** Draws a flat list of rows as a tree. Knows nothing about the server: the host passes the operations. */
export const FileTree = withMonitoring(function FileTree({
  ref,
  rows: givenRows,
  rootOrder = 'input',
  operations,
  selectedId,
  selectedIds,
  search = true,
  refresh = true,
  loading = false,
  isReady = true,
  loadingFallback,
  errorFallback,
  emptyFallback,
  slots,
  labels: labelOverrides,
  rowTrailingPosition = 'viewport-end',
  expandOnUnselectableClick,
  getRowAttributes,
  renderRowLeading,
  renderRowTrailing,
  renderRowTooltip,
  renderRowIcon,
  renderDirectoryIcon,
  onSelect,
  onToggleExpand,
  onLoadMore,
  onRetry,
  onOpenRetentionSettings,
  onSearch,
  onRefresh,
  className,
  ...attributes
}: FileTreeProps) {
  const bodyRef = useRef<HTMLDivElement>(null);
  const exposureRef = useExposureEvent('file_tree_show');
  const revision = useTranslationRevision();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the texts change with the revision
  const labels = useMemo(() => fileTreeLabels(labelOverrides), [labelOverrides, revision]);
  const rows = useMemo(
    () => (rootOrder === 'context' ? orderRootSections(givenRows) : givenRows),
    [givenRows, rootOrder],
  );
  // An empty selectedIds still wins over selectedId and selects nothing.
  const selection = useMemo(
    () => new Set(selectedIds ?? (selectedId ? [selectedId] : [])),
    [selectedIds, selectedId],
  );
  const callbacks = {
    onSelect,
    onToggleExpand,
    onLoadMore,
    onRetry,
    onOpenRetentionSettings,
    onSearch,
    onRefresh,
  };
  const { handlers, refreshing } = useTreeOperations(operations, callbacks);
  // Lives as long as the tree and is changed in place, so it causes no render. The rows can't
  // remember this themselves, because they are unmounted while a state is shown.
  const [announcedErrors] = useState(() => new Set<string>());
  // Drops the ids whose rows are gone, so that an error which comes back is announced again. A
  // spell with isReady false leaves the ids alone, as the rows stay the same.
  useEffect(() => {
    for (const id of announcedErrors) if (!rows.some((row) => row.id === id)) announcedErrors.delete(id);
  }, [announcedErrors, rows]);
  // Keeps one object while its fields stay equal, so that readers of the context render again only
  // for a real change. The handlers are compared on their own first, since a new handlers object
  // would otherwise count as a changed field.
  const settings = useShallowStable<RowSettings>({
    labels,
    handlers: useShallowStable(handlers),
    spinner: slots?.spinner,
    announcedErrors,
    rowTrailingPosition,
    expandOnUnselectableClick,
    getRowAttributes,
    renderRowLeading,
    renderRowTrailing,
    renderRowTooltip,
    renderRowIcon,
    renderDirectoryIcon,
  });

  useTrailingOverlap(bodyRef, rowTrailingPosition === 'viewport-end-scroll');
  // No dependencies are needed, because both methods read bodyRef when they are called.
  useImperativeHandle(
    ref,
    () => ({
      getRowElement: (id) => findRowElement(bodyRef.current, id),
      scrollToRow(id, options) {
        const row = findRowElement(bodyRef.current, id);
        // The caller's options come last and so can replace "nearest".
        row?.scrollIntoView({ block: 'nearest', ...options });
        return row !== undefined;
      },
    }),
    [],
  );

  // Returns undefined when the rows themselves are to be drawn. Readiness is checked first, so a
  // list that is empty because it is still loading isn't shown as empty.
  function renderState() {
    const [first] = rows;
    if (!isReady) return loadingFallback ?? <span className="kx-file-tree__muted">{labels.loading}</span>;
    if (!first)
      return emptyFallback ?? <EmptyState size="compact" illustration="folder" title={labels.empty} />;
    const hasFailed = rows.length === 1 && first.kind === 'error' && first.parentId === undefined;
    return hasFailed ? (errorFallback ?? <TreeError row={first} size="compact" />) : undefined;
  }
  const state = renderState();

  return (
    <RowContext value={settings}>
      <div {...attributes} ref={exposureRef} className={classNames('kx-file-tree', className)}>
        {slots?.toolbar && <div className="kx-file-tree__toolbar">{slots.toolbar}</div>}
        <TreeControls search={search} refresh={refresh} refreshing={loading || refreshing} />
        <div
          ref={bodyRef}
          role="tree"
          className="kx-file-tree__body"
          aria-label={attributes['aria-label']}
          aria-multiselectable={selectedIds ? true : undefined}
          data-trailing-position={rowTrailingPosition}
        >
          {state === undefined ? (
            <TreeRows rows={rows} selectedIds={selection} />
          ) : (
            <div className="kx-file-tree__state">{state}</div>
          )}
        </div>
      </div>
    </RowContext>
  );
}, 'FileTree');
