/*
 * Picks a file's icon by its name and adds the tree's class.
 */
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';

export function FileTreeFileIcon({ name }: { name: string }) {
  return FileTypeIcon(name, { className: 'kx-file-tree__file-icon' });
}
