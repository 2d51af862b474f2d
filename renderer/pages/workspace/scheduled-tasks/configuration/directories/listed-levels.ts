import { canonicalHalvetUri, decodedResourceUri, ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { isSummaryFile } from '@workspace-ui/server/path-rules';
import type { Translate } from '../../model/translate';
import { isDirectoryKind } from '../selection/compile-picker-node';
import { pathPrefixes } from '../selection/path-prefixes';
import { selectionKey } from '../selection/selection-rules';
import { type CompileTreeRow, entryRow } from './compile-directory-tree';

/** One directory's listing, as far as its pages have been loaded. */
export interface ListedLevel {
  items: CompilePickerNode[];
  nextOffset: number | undefined;
  error: Error | undefined;
  /** A page has no result yet. */
  isPending: boolean;
  /** Every page has come from the server, and none is being read again. */
  isComplete: boolean;
}

export type ListedLevels = ReadonlyMap<string, ListedLevel>;

const ROOT_ORDER = ['user', 'session', 'agent', 'resources'];

/** Builds the rows of all open directories, and finds the first failure among them. */
export function buildLevelRows(levels: ListedLevels, t: Translate) {
  let error: Error | undefined;

  function rowsOf(path: string, ancestors: readonly string[]): CompileTreeRow[] {
    const level = levels.get(path);
    // A listing that contains one of its own ancestors would never end.
    if (!level || ancestors.includes(path)) return [];
    error ??= level.error;
    const rows = shownItems(level, path).map((item) => {
      const row = entryRow(item);
      if (row.isLeaf) return row;
      const children = rowsOf(row.key, [...ancestors, path]);
      return { ...row, children, isLoading: children.length === 0 && levels.get(row.key)?.isPending };
    });
    // A root that fails outright gets the failure panel instead of a retry row.
    const hasAction = level.error ? path !== ROOT_URI || rows.length > 0 : level.nextOffset !== undefined;
    return hasAction ? [...rows, actionRow(path, level, t)] : rows;
  }

  const nodes = rowsOf(ROOT_URI, []);
  return { nodes, error };
}

/** Whether a complete listing on the way to the path lacks the next directory. */
export function isProvenMissing(path: string, levels: ListedLevels): boolean {
  return pathPrefixes(path).some((prefix, index, prefixes) => {
    const level = levels.get(prefixes[index - 1] ?? ROOT_URI);
    if (!level?.isComplete) return false;
    const spellings = [prefix, decodedResourceUri(prefix)];
    return !level.items.some((item) => isDirectoryKind(item) && spellings.includes(selectionKey(item)));
  });
}

function shownItems({ items }: ListedLevel, path: string): CompilePickerNode[] {
  const distinct = [...new Map(items.map((item) => [item.canonicalPath, item])).values()];
  const shown = distinct.filter((item) => !isSummaryFile(item.canonicalPath));
  return path === ROOT_URI ? shown.sort((a, b) => rootRank(a) - rootRank(b)) : shown;
}

function rootRank({ canonicalPath }: CompilePickerNode): number {
  const rank = ROOT_ORDER.indexOf(canonicalHalvetUri(canonicalPath).slice(ROOT_URI.length));
  return rank < 0 ? ROOT_ORDER.length : rank;
}

function actionRow(path: string, { error, isPending }: ListedLevel, t: Translate): CompileTreeRow {
  return {
    key: `${path}:more`,
    title: error ? t('retry', {}, '重试') : t('load_more', {}, '加载更多'),
    isLeaf: true,
    selectable: true,
    isLoading: isPending,
    action: { path, retry: error !== undefined },
  };
}
