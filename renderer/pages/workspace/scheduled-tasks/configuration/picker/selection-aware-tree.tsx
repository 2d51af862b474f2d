/*
 * Draws the picker's rows as a controlled antd tree. Rows, selection and expanded paths come in as
 * props, and user actions go back out through `onToggle`, `onExpand` and `onLoadMore`. Modes that
 * take several items use checkboxes and the others use antd's row selection, both fed from the
 * same marked keys. A click on a row that can't be chosen opens, closes or loads more instead. The
 * measured viewport height drives the virtual list, and `useActiveRow` keeps the position of the
 * arrow keys.
 */
import './selection-aware-tree.css';
import { ChevronIcon } from '@renderer/components/icons/line-icons';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { Button, type GetRef, Tree, type TreeDataNode } from 'antd';
import { type KeyboardEvent, type Ref, useLayoutEffect, useRef, useState } from 'react';
import {
  type CompileTreeAction,
  type CompileTreeRow,
  flattenRows,
} from '../directories/compile-directory-tree';
import { type CompilePickerMode, isDirectoryKind, isMultiMode } from '../selection/compile-picker-node';
import { coveringSource, selectionKey } from '../selection/selection-rules';
import { PickerRowTitle } from './picker-row-title';
import { isChoosable } from './picker-rows';
import { useActiveRow } from './use-active-row';

export type TreeHandle = GetRef<typeof Tree>;

interface SelectionAwareTreeProps {
  ref: Ref<TreeHandle>;
  mode: CompilePickerMode;
  label: string;
  rows: readonly CompileTreeRow[];
  /**
   * These are compared with row keys, so both must have the same form.
   */
  expandedPaths: readonly string[];
  selection: readonly CompilePickerNode[];
  isLocked: boolean;
  onToggle(item: CompilePickerNode, isOn: boolean): void;
  /**
   * Receives the complete new list of expanded paths, not just the one that changed.
   */
  onExpand(paths: string[]): void;
  onLoadMore(action: CompileTreeAction): void;
}

interface TreeItem extends TreeDataNode {
  row: CompileTreeRow;
  children?: TreeItem[];
}

/** Must match the row height in the style sheet. */
export const ROW_HEIGHT = 28;

/** The picker's tree. Only the rows in view are rendered. What lies in a chosen directory shows ticked and locked. */
export function SelectionAwareTree(props: SelectionAwareTreeProps) {
  const { ref, mode, label, rows, expandedPaths, selection, isLocked, onToggle, onExpand, onLoadMore } =
    props;
  const [viewport, height] = useHeight();
  const isMulti = isMultiMode(mode);
  const allRows = flattenRows(rows);
  const chosenPaths = new Set(selection.map(selectionKey));
  const isChosen = ({ node }: CompileTreeRow) => node !== undefined && chosenPaths.has(selectionKey(node));
  // A row without a node is never covered. In the sources mode only directories can be, in team
  // standards files as well, and the modes that take one item skip the test.
  const isCovered = ({ node }: CompileTreeRow) =>
    node !== undefined &&
    (mode === 'teamStandards' || (mode === 'sources' && isDirectoryKind(node))) &&
    coveringSource(node.canonicalPath, selection) !== undefined;
  // `checkStrictly` stops antd from passing ticks down to children, so covered rows are marked
  // here. In the sources mode, with a chosen and its subdirectory a/b covered, both keys are
  // marked, but only a is in the selection. The first marked key is also where the keyboard starts
  // if no earlier position is known.
  const markedKeys = allRows.filter((row) => isChosen(row) || isCovered(row)).map((row) => row.key);
  const active = useActiveRow(allRows, markedKeys[0]);

  // A covered row can still be checkable: its box is then visible and ticked, and
  // `disableCheckbox` locks it. Leaves that can neither be chosen nor load anything get the inert
  // style.
  const toItem = (row: CompileTreeRow): TreeItem => ({
    row,
    key: row.key,
    isLeaf: row.isLeaf,
    disabled: row.disabled,
    // A source that was chosen before its access was taken away can still be unticked.
    checkable: isMulti && (isChoosable(mode, row) || row.disabled === true || isChosen(row)),
    disableCheckbox: isCovered(row),
    selectable: !isMulti && isChoosable(mode, row),
    className: row.isLeaf && !row.action && !isChoosable(mode, row) ? 'kx-compile-picker__inert' : undefined,
    switcherIcon: row.isLeaf ? undefined : <Expander isLoading={row.isLoading} />,
    children: row.children?.map(toItem),
  });

  /** A click on a row that can't be chosen does what else it offers. */
  function activate(row: CompileTreeRow): void {
    // The position is stored before the lock is tested, so the arrow keys go on from the clicked
    // row even in a locked picker.
    active.resumeAt(row.key);
    // Choosable rows are left to `onCheck` and `onSelect`. Without this return, one click would
    // both choose a directory and open or close it.
    if (isLocked || isChoosable(mode, row)) return;
    if (row.action) onLoadMore(row.action);
    if (row.isLeaf) return;
    const isOpen = expandedPaths.includes(row.key);
    onExpand(isOpen ? expandedPaths.filter((path) => path !== row.key) : [...expandedPaths, row.key]);
  }

  function toggle({ key, node }: CompileTreeRow, isOn: boolean): void {
    active.resumeAt(key);
    // A row without a node changes only the keyboard position. `onSelect` passes true whatever
    // antd reports, so clicking the current choice of a mode that takes one item asks for it again
    // rather than clearing it.
    if (node) onToggle(node, isOn);
  }

  function loadMoreByKey(event: KeyboardEvent): void {
    // If no row is active, the index is -1, the lookup gives undefined and the key is left alone.
    const index = allRows.findIndex((row) => row.key === active.key);
    const action = allRows[index]?.action;
    if (!action || (event.key !== 'Enter' && event.key !== ' ')) return;
    // Otherwise the space key could also scroll the page.
    event.preventDefault();
    onLoadMore(action);
    // The new rows take this row's place, so the keyboard goes on from the one before it.
    active.change(allRows[index - 1]?.key ?? null);
  }

  // The button in an action row has `tabIndex={-1}` and no handler of its own. A mouse click on it
  // reaches `activate` through the tree's `onClick`, and the keyboard uses `loadMoreByKey` while
  // focus stays on the tree.
  return (
    <div ref={viewport} className="kx-compile-picker__viewport">
      <Tree<TreeItem>
        ref={ref}
        className="kx-compile-picker__tree"
        aria-label={label}
        blockNode
        checkStrictly
        motion={false}
        height={height}
        itemHeight={ROW_HEIGHT}
        autoExpandParent={false}
        defaultExpandParent={false}
        checkable={isMulti}
        selectable={!isMulti}
        disabled={isLocked}
        treeData={rows.map(toItem)}
        expandedKeys={[...expandedPaths]}
        checkedKeys={isMulti ? markedKeys : []}
        selectedKeys={isMulti ? [] : markedKeys}
        titleRender={({ row }) =>
          row.action ? (
            <Button type="link" size="small" tabIndex={-1} disabled={isLocked} loading={row.isLoading}>
              {row.title}
            </Button>
          ) : (
            <PickerRowTitle
              mode={mode}
              title={row.title}
              node={row.node}
              isCovered={isCovered(row)}
              hasCheckMark={!isMulti && isChosen(row)}
            />
          )
        }
        onClick={(_, { row }) => activate(row)}
        onCheck={(_, { node: { row }, checked }) => toggle(row, checked)}
        onSelect={(_, { node: { row } }) => toggle(row, true)}
        onExpand={(keys) => onExpand(keys.map(String))}
        activeKey={active.key}
        onActiveChange={active.change}
        onKeyDown={loadMoreByKey}
      />
    </div>
  );
}

/** antd's virtual list needs its height in pixels. Until that is measured, one row is rendered. */
function useHeight() {
  const ref = useRef<HTMLDivElement>(null);
  const [height, setHeight] = useState(ROW_HEIGHT);
  // A layout effect measures before the browser paints, so the height of one row isn't seen as a
  // flash. The observer then follows later size changes until the tree unmounts.
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const measure = () => setHeight(element.clientHeight);
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    measure();
    return () => observer.disconnect();
  }, []);
  return [ref, height] as const;
}

const Expander = ({ isLoading }: { isLoading?: boolean }) => (
  <span className="kx-compile-picker__expander">
    {isLoading ? <LoadingIcon /> : <ChevronIcon size={12} />}
  </span>
);
