/*
 * Shows the file tree in two examples: one tree that holds every kind of row side by side, and
 * three small trees for the loading, empty and failed states. The rows are a fixed flat list, and
 * the operations only wait a second, so nothing but the selection ever changes.
 */
import { directoryEntryRow, type TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import { FileTree } from '@workspace-ui/components/file-tree/file-tree';
import { useState } from 'react';
import type { Family } from '../family';

const FRAME = { width: 360, background: 'var(--kx-ui-color-surface)' };

/**
 * The depth is the number of slashes in the path: `resources` is at 0 and `resources/people` at 1.
 */
const directory = (path: string, expanded: boolean, access?: string) =>
  directoryEntryRow(
    { uri: `halvet://${path}`, isDir: true, access },
    { depth: path.split('/').length - 1, expanded },
  );

/**
 * The list is flat, so nesting comes from order and depth: a row follows its parent and is one
 * level deeper. The empty directory is at depth 1, its placeholder at 2, and `parentId` repeats
 * the directory's full URI.
 */
const ROWS: TreeRow[] = [
  directory('resources', true),
  {
    ...directoryEntryRow({ uri: 'halvet://resources/notes.md' }, { depth: 1 }),
    expiresAt: '2025-07-01',
    levelLabel: 'L2',
  },
  directory('resources/people', false, 'denied'),
  directory('resources/empty', true),
  { kind: 'empty', id: 'empty', depth: 2, parentId: 'halvet://resources/empty' },
  { ...directory('resources/slow', true), busy: true },
  { kind: 'loading', id: 'loading', depth: 2, parentId: 'halvet://resources/slow' },
  { kind: 'load-more', id: 'more', depth: 1, parentId: 'halvet://resources' },
  directory('system', true),
  {
    kind: 'error',
    id: 'error',
    depth: 1,
    parentId: 'halvet://system',
    message: 'The connection was refused',
  },
];

const pause = () => new Promise((resolve) => setTimeout(resolve, 1000));
/**
 * Each operation settles after 1000 ms without a result, which leaves time to see a pending state.
 */
const OPERATIONS = {
  loadMore: pause,
  retry: pause,
  openRetentionSettings: pause,
  search: pause,
  refresh: pause,
};

function EveryKindOfRow() {
  // Starts undefined, so no row is selected until the first click.
  const [selectedId, setSelectedId] = useState<string>();
  return (
    <FileTree
      aria-label="Example"
      style={FRAME}
      rows={ROWS}
      selectedId={selectedId}
      operations={OPERATIONS}
      onSelect={({ id }) => setSelectedId(id)}
    />
  );
}

function WholeTreeStates() {
  // Depth 0 and no `parentId`: the failure belongs to the whole tree and not to one directory.
  const failure: TreeRow = { kind: 'error', id: 'error', depth: 0, message: 'The connection was refused' };
  return (
    <>
      <FileTree style={FRAME} rows={[]} isReady={false} loading />
      <FileTree style={FRAME} rows={[]} operations={OPERATIONS} />
      <FileTree style={FRAME} rows={[failure]} operations={OPERATIONS} />
    </>
  );
}

export default {
  title: 'File tree',
  examples: { 'Every kind of row': EveryKindOfRow, 'Loading, empty and failed': WholeTreeStates },
} satisfies Family;
