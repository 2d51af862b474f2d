/*
 * Lets the user pick a directory from the host's tree, or create one inside the current selection.
 * The tentative choice lives in `uri` and is reported to the host on each change, which answers
 * with a permission. Only confirming, or creating a directory, passes a URI to `onConfirm`.
 */
import { uriBaseName } from '@shared/slash-paths';
import { Button } from '@ui-base/controls/primitives/button';
import { CreateDirectoryDialog } from '@workspace-ui/components/context-picker/compile/create-directory-dialog';
import { directoryCheckState } from '@workspace-ui/components/context-picker/compile/directory-permission';
import type { InteractionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import { ContextPicker } from '@workspace-ui/components/context-picker/context-picker';
import { isEntryRow } from '@workspace-ui/components/directory-tree/tree-row';
import { type RefObject, useState } from 'react';
import { DirectoryPermissionStatus } from './directory-permission-status';
import type { DirectoryPickerConfig } from './directory-picker-config';

interface DirectoryPickerDialogProps {
  picker: DirectoryPickerConfig;
  /** The URI chosen so far, or an empty string. */
  value: string;
  labels: InteractionTexts;
  triggerRef: RefObject<HTMLElement | null>;
  onClose(): void;
  onConfirm(uri: string): void;
}

export function DirectoryPickerDialog(props: DirectoryPickerDialogProps) {
  const { picker, value, labels, triggerRef, onClose, onConfirm } = props;
  const { permission: hostPermission, operations = {}, onSelectionChange, ...tree } = picker;
  // Seeded from `value` at mount only. A later change of `value` doesn't replace the tentative
  // choice.
  const [uri, setUri] = useState(value);
  const [isCreating, setCreating] = useState(false);
  const permission = directoryCheckState(uri, hostPermission);
  // Creation needs a chosen parent, a result that says it is writable, and no check in progress.
  const canCreate = uri !== '' && permission.info?.canWrite && !permission.checking;

  // The create dialog takes the picker's place instead of stacking on it. `uri` belongs to this
  // component, so closing the create dialog brings the picker back with the same selection.
  if (isCreating) {
    return (
      <CreateDirectoryDialog
        parentUri={uri}
        operations={operations}
        labels={labels}
        triggerRef={triggerRef}
        onClose={() => setCreating(false)}
        onCreated={onConfirm}
      />
    );
  }
  // Entries other than directories are filtered out, while rows that aren't entries are kept. The
  // permission line is shown only if the host supplies a permission.
  return (
    <ContextPicker
      {...tree}
      open
      title={labels.directoryPickerTitle}
      labels={{
        search: labels.directorySearch,
        selected: labels.directorySelected,
        confirm: labels.directoryPickerConfirm,
        cancel: labels.cancel,
        empty: labels.directoryEmpty,
      }}
      triggerRef={triggerRef}
      rows={tree.rows.filter((row) => !isEntryRow(row) || row.type === 'directory')}
      value={uri ? [{ uri, name: uriBaseName(uri), type: 'directory' }] : []}
      operations={operations}
      slots={{
        treeFooter: hostPermission && <DirectoryPermissionStatus permission={permission} labels={labels} />,
        footerStart: operations.createDirectory && (
          <Button
            disabled={!canCreate}
            title={canCreate ? undefined : labels.directoryPermissionHint}
            onClick={() => setCreating(true)}
          >
            {labels.directoryCreate}
          </Button>
        ),
      }}
      onChange={([chosen]) => {
        // An empty selection is stored and reported as an empty string.
        setUri(chosen?.uri ?? '');
        onSelectionChange?.(chosen?.uri ?? '');
      }}
      onConfirm={() => onConfirm(uri)}
      onCancel={() => {
        // The host has already heard of each tentative choice, so cancelling reports the original
        // one again. With A chosen, picking B and cancelling sends B and then A.
        onSelectionChange?.(value);
        onClose();
      }}
    />
  );
}
