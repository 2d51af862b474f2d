import type { CreateDirectoryOperations } from '@workspace-ui/components/context-picker/compile/create-directory-dialog';
import type { DirectoryPermission } from '@workspace-ui/components/context-picker/compile/directory-permission';
import type { ContextPickerContentProps } from '@workspace-ui/components/context-picker/context-picker-props';

type DirectoryOperations = CreateDirectoryOperations & ContextPickerContentProps['operations'];

type TreeProps = Pick<
  ContextPickerContentProps,
  | 'rows'
  | 'query'
  | 'onQueryChange'
  | 'loading'
  | 'isReady'
  | 'error'
  | 'loadingFallback'
  | 'errorFallback'
  | 'emptyFallback'
  | 'renderRowIcon'
  | 'renderRowTooltip'
  | 'renderRowTrailing'
>;

/** The host supplies the rows, the permission and the operations. The picker itself makes no request. */
export interface DirectoryPickerConfig extends TreeProps {
  permission?: DirectoryPermission;
  operations?: DirectoryOperations;
  /** Reports the directory being chosen. The host answers with its `permission`. */
  onSelectionChange?(uri: string): void;
}
