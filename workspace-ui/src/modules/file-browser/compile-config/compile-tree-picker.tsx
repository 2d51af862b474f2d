/*
 * Shows a context picker over the whole tree, to choose several sources or a single skill. The
 * tree hook supplies the rows and the operations on them, and this component switches off the
 * files that the field can't take. The selection is kept here until it is confirmed, and then only
 * its URIs go to the parent.
 */
import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { isSkillFileUri } from '@workspace-ui/compile/uri-rules';
import { ContextPicker } from '@workspace-ui/components/context-picker/context-picker';
import type { ContextReference } from '@workspace-ui/components/context-picker/context-reference';
import { isEntryRow, type TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import { useBrowserTree } from '@workspace-ui/components/directory-tree/use-browser-tree';
import { WorkflowLoading } from '@workspace-ui/components/workflow/workflow-views';
import { useClient } from '@workspace-ui/context/use-client';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { type ReactNode, useMemo, useState } from 'react';
import type { WorkflowBodyTexts } from '../model/workflow-body-props';

interface CompileTreePickerProps {
  field: 'from' | 'skill';
  initial: readonly string[];
  text: WorkflowBodyTexts;
  requestOptions?: RequestOptions;
  saving: boolean;
  /** The failure of the last save. */
  notice: ReactNode;
  onChange(): void;
  onCancel(): void;
  onConfirm(uris: string[]): void;
}

/** Picks several source directories, or one skill, from the whole tree. */
export function CompileTreePicker(props: CompileTreePickerProps) {
  const { field, initial, text, requestOptions, saving, notice, onChange, onCancel, onConfirm } = props;
  // Built from the URIs alone, so the current choice is there before the tree has loaded its rows.
  // Each one is entered as a directory.
  const [selection, setSelection] = useState<ContextReference[]>(() =>
    initial.map((uri) => ({ uri, name: uriDisplayName(uri), type: 'directory' })),
  );
  // With several sources, only the first is passed on as the place to expand.
  const tree = useBrowserTree({
    client: useClient('local'),
    rootUri: ROOT_URI,
    defaultExpandedUri: initial[0],
    requestOptions,
  });
  // Later refreshes must not blank the tree.
  const [wasReady, setWasReady] = useState(false);
  // Setting state while rendering makes React render again at once, and the check of `wasReady`
  // keeps that from looping. An error counts as ready too, otherwise a failed first load would
  // leave the loading view in place.
  if (!wasReady && !tree.isInitializing && (tree.isReady || tree.error)) setWasReady(true);

  // Refuses every file, except a skill file while a skill is being picked; directories keep what
  // the tree says. Rows are copied because the originals belong to the tree.
  const rows = useMemo(() => {
    const isRefused = (row: TreeRow) =>
      isEntryRow(row) && row.type === 'file' && !(field === 'skill' && isSkillFileUri(row.uri));
    return tree.rows.map((row) => (isRefused(row) ? { ...row, selectable: false } : row));
  }, [tree.rows, field]);

  return (
    <ContextPicker
      open
      className="kx-compile-picker"
      title={field === 'from' ? text.selectSources : text.selectSkill}
      multiple={field === 'from'}
      rows={rows}
      rootOrder="context"
      value={selection}
      isReady={wasReady}
      loadingFallback={<WorkflowLoading label={text.loading} />}
      confirming={saving}
      error={tree.error?.message}
      slots={{ content: notice }}
      renderRowIcon={(row) => FileTypeIcon(row.name)}
      operations={{
        toggleExpand: tree.toggleExpand,
        // The row stands for the rest of a listing, so the directory to load is its parent. A row
        // without a parent belongs to the root.
        loadMore: (row) => tree.loadMore(row.parentId ?? ROOT_URI),
        retry: (row) => tree.retry(row.parentId ?? ROOT_URI),
      }}
      onChange={(items) => {
        setSelection(items);
        onChange();
      }}
      onCancel={onCancel}
      onConfirm={(items) => onConfirm(items.map(({ uri }) => uri))}
    />
  );
}
