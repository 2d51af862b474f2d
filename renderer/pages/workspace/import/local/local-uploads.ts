import { itemsToRepeat, type KeptImport, KeptImports } from '../flow/kept-imports';
import type { LocalUploadResourceItem } from './sources/local-upload-item';

type LocalUpload = KeptImport<readonly LocalUploadResourceItem[]>;

export const localUploads = new KeptImports<readonly LocalUploadResourceItem[]>('ended');

/** Returns the selected items that an upload hasn't brought to the server, with the reasons. */
export function rowsToRepeat({ run, values }: LocalUpload): LocalUploadResourceItem[] {
  const states = new Map(itemsToRepeat(run).map((state) => [state.item.id, state]));
  return values.flatMap((row): LocalUploadResourceItem | [] => {
    const state = states.get(row.id);
    if (!state) return [];
    return state.status === 'failed' ? { ...row, status: 'failed', errorMessage: state.reason } : row;
  });
}
