/*
 * Joins the loaded compile list with a selection, and passes both on to the task list and the
 * details. The pages become one map by row key, which supplies the visible rows and also the
 * lookup of the selected task. A click on a row changes the selection or goes to the host, and the
 * callbacks given to the details change that same selection. A change in the scope's JSON text
 * remounts everything drawn here.
 */
import { NotUpdatedLine } from '@workspace-ui/components/error-content/not-updated-line';
import { Fragment, type ReactNode, useMemo } from 'react';
import type { CompilationDetailsProps } from '../details/compilation-details';
import { CompileTasksProvider } from '../details/compile-tasks-provider';
import { useTranslate } from '../frame/text-contexts';
import type { CompileTaskListState } from '../list/compile-list-placeholder';
import { CompileTaskList } from '../list/compile-task-list';
import { type CompileTaskRow, isForeignTask, toCompileTaskRow } from '../list/compile-task-row';
import type { CompilationSource } from '../model/compile-data-source';
import type { TaskManagementScope } from '../model/task-management-scope';
import type { CompilationList } from '../queries/use-compilation-list';
import {
  findSelectedItem,
  isOfferedIn,
  listedCompilations,
  visibleCompilations,
} from './listed-compilations';
import { type HostSelection, useCompilationSelection } from './use-compilation-selection';

/** The compile tab's options for the page's host. */
export interface CompileTabOptions extends HostSelection {
  renderCompilationDetails?(details: CompilationDetailsProps): ReactNode;
  renderCompileExecutionStatusIcon?: CompilationDetailsProps['renderExecutionStatusIcon'];
  getResourceHref?(uri: string): string | undefined;
  /** Opens a task in the host instead of the page's own details. */
  onOpenCompilation?(row: CompileTaskRow): void;
  onOpenResource?(uri: string): void;
}

interface CompileTabProps {
  scope: TaskManagementScope;
  /** Absent when the data source can't list compile tasks. */
  list?: CompilationList;
  /**
   * Without it no details are drawn, and rows open only if the host handles that.
   */
  source?: CompilationSource;
  searchKeyword: string;
  isShown: boolean;
  options: CompileTabOptions;
}

/**
 * Defined outside the component, so the default renderer is the same function on every render.
 */
const renderOwnDetails = (details: CompilationDetailsProps) => <CompileTasksProvider {...details} />;

/** The list of compile tasks, and the details of the selected one. */
export function CompileTab({ scope, list, source, searchKeyword, isShown, options }: CompileTabProps) {
  const { renderCompilationDetails = renderOwnDetails, getResourceHref, onOpenResource } = options;
  const { t } = useTranslate();
  // The host may pass a new but equal scope object on each render. Comparing text keeps that from
  // counting as a change.
  const scopeKey = JSON.stringify(scope);
  // This hook lives above the keyed fragment and isn't remounted with it, so it needs the key to
  // notice another scope.
  const [selection, select] = useCompilationSelection(scopeKey, options);
  const pages = list?.query.data?.pages;
  const listed = useMemo(() => listedCompilations(pages ?? []), [pages]);
  const setAutoUpdate = list?.setAutoUpdate;

  function listState(): CompileTaskListState {
    if (!list) return { status: 'unavailable' };
    // Loaded pages come before the error check: a reload that fails keeps its rows, and
    // `NotUpdatedLine` gets the query to report on.
    if (pages) {
      return {
        status: 'ready',
        tasks: visibleCompilations(listed, scope).map((item) => toCompileTaskRow(item, t, list.userRoot)),
      };
    }
    if (!list.query.isError) return { status: 'loading' };
    return { status: 'error', message: t('compile_read_failed', {}, '编译任务加载失败，请重试。') };
  }

  function rowOpener(): CompileTabOptions['onOpenCompilation'] {
    const selectRow = ({ id, rowKey }: CompileTaskRow) => select({ name: id, rowKey });
    // A host that follows the selection gets every click as a selection change, even if it also
    // passes `onOpenCompilation`. Without either handler, rows select only when there is a source
    // to read details from.
    if (options.onCompilationChange) return selectRow;
    return options.onOpenCompilation ?? (source && selectRow);
  }

  function details(): ReactNode {
    if (!isShown || !selection || !source) return null;
    const { name, rowKey, taskId } = selection;
    // Undefined while the list is still loading or lacks the task. The details then open anyway,
    // with the listed fields undefined.
    const item = findSelectedItem(listed, selection, scope);
    // Needed although the list is filtered, because a lookup by row key also finds team tasks that
    // a personal workspace hides.
    if (!isOfferedIn(scope, name, item?.skillUri)) return null;
    if (item && isForeignTask(item, list?.userRoot)) return null;
    // The key gives another task fresh details, while a change of run within one task keeps their
    // state.
    return (
      <Fragment key={rowKey ?? name}>
        {renderCompilationDetails({
          scope,
          source,
          name,
          rowKey,
          taskId,
          workspaceEdition: scope.workspaceEdition,
          listedOwnerUserId: item?.ownerUserId,
          listedExecutorUserId: item?.executorUserId,
          listedConflicts: item,
          renderExecutionStatusIcon: options.renderCompileExecutionStatusIcon,
          getResourceHref,
          onTaskChange: (runId) => select({ name, rowKey, taskId: runId }),
          onOpenUri: onOpenResource,
          onClose: () => select(undefined),
        })}
      </Fragment>
    );
  }

  return (
    <Fragment key={scopeKey}>
      {list && <NotUpdatedLine query={list.query} />}
      <CompileTaskList
        state={listState()}
        searchKeyword={searchKeyword}
        pagination={list?.pagination}
        getDirectoryHref={getResourceHref}
        onRetry={() => list?.query.refetch()}
        onOpenTask={rowOpener()}
        onOpenDirectory={onOpenResource}
        onSetAutoUpdate={
          setAutoUpdate &&
          (({ name, ownerUserId }, autoUpdate) => setAutoUpdate({ name, ownerUserId, autoUpdate }))
        }
      />
      {details()}
    </Fragment>
  );
}
