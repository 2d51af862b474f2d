import type { ImportRun } from '../flow/import-run';
import type { LocalUploadResourceItem } from './sources/local-upload-item';

/** A run with the selection that it was started with. */
export interface LocalUpload {
  run: ImportRun;
  items: readonly LocalUploadResourceItem[];
}

/** The uploads of each connection that are under way or have failed items, oldest first. */
const uploads = new Map<string, readonly LocalUpload[]>();

export const latestUpload = (targetKey: string): LocalUpload | undefined => uploads.get(targetKey)?.at(-1);

/** Keeps an upload for the next dialog, in place of the one that it repeats. */
export function keepUpload(targetKey: string, upload: LocalUpload, repeated?: LocalUpload): void {
  if (repeated) forgetUpload(targetKey, repeated);
  uploads.set(targetKey, [...(uploads.get(targetKey) ?? []), upload]);
  void upload.run.ended.then(() => {
    if (itemsToRepeat(upload).length === 0) forgetUpload(targetKey, upload);
  });
}

/** Forgets an ended upload, so that the next dialog starts empty. */
export function forgetUpload(targetKey: string, upload: LocalUpload): void {
  uploads.set(
    targetKey,
    (uploads.get(targetKey) ?? []).filter((each) => each !== upload),
  );
}

/** Returns what a run hasn't brought to the server, with the reasons. */
export function itemsToRepeat({ run, items }: LocalUpload): LocalUploadResourceItem[] {
  const states = new Map(run.getSnapshot().items.map((state) => [state.item.id, state]));
  return items.flatMap((item): LocalUploadResourceItem | [] => {
    const { status, reason } = states.get(item.id)!;
    if (status === 'failed') return { ...item, status, errorMessage: reason };
    return status === 'waiting' ? item : [];
  });
}
