/*
 * Holds a list of attachments in an observable store and runs one upload for each added file. add
 * lists the files as uploading, and each outcome is merged back into its entry by key. A map of
 * abort controllers under the same keys lets remove and clear stop uploads that are still running.
 */
import { ValueStore } from '@ui-base/state/value-store';
import { type AttachmentUpload, type AttachmentUploadService, MAX_ATTACHMENTS } from './attachment-upload';

const NO_ATTACHMENTS: readonly AttachmentUpload[] = [];

/** Uploads each file as soon as it is added, and keeps the state of each. */
export function createAttachmentUploadStore(service?: AttachmentUploadService, outerSignal?: AbortSignal) {
  const list = new ValueStore(NO_ATTACHMENTS);
  const controllers = new Map<string, AbortController>();
  let counter = 0;

  function add(files: readonly File[]): void {
    if (!service || outerSignal?.aborted) return;
    // Takes only what fits: with 8 entries listed, 2 of 5 new files are used and the other 3 are
    // dropped. The slice is cut once, before the loop adds to the list.
    for (const file of files.slice(0, MAX_ATTACHMENTS - list.getSnapshot().length)) {
      const key = String(++counter);
      const controller = new AbortController();
      controllers.set(key, controller);
      const signal = outerSignal ? AbortSignal.any([controller.signal, outerSignal]) : controller.signal;
      list.set([
        ...list.getSnapshot(),
        { key, name: file.name, mimeType: file.type, sizeBytes: file.size, status: 'uploading' },
      ]);
      void upload(service, file, signal).then((outcome) => {
        // upload turns errors into an outcome, even an abort, so a removed entry's late result has
        // to be dropped here.
        if (signal.aborted) return;
        controllers.delete(key);
        list.set(list.getSnapshot().map((entry) => (entry.key === key ? { ...entry, ...outcome } : entry)));
      });
    }
  }

  // Leaves the controllers alone, so it aborts no upload; remove does that first and then calls
  // this.
  function removeSent(sent: readonly AttachmentUpload[]): void {
    list.set(list.getSnapshot().filter(({ key }) => !sent.some((entry) => entry.key === key)));
  }

  function remove(attachment: AttachmentUpload): void {
    controllers.get(attachment.key)?.abort();
    controllers.delete(attachment.key);
    removeSent([attachment]);
  }

  function clear(): void {
    for (const controller of controllers.values()) controller.abort();
    controllers.clear();
    if (list.getSnapshot().length > 0) list.set(NO_ATTACHMENTS);
  }

  return { getSnapshot: list.getSnapshot, subscribe: list.subscribe, add, remove, removeSent, clear };
}

async function upload(
  service: AttachmentUploadService,
  file: File,
  signal: AbortSignal,
): Promise<Partial<AttachmentUpload>> {
  try {
    // All files of one call are listed before the first upload starts.
    await Promise.resolve();
    // A file removed during the wait above never reaches the service.
    signal.throwIfAborted();
    const uploadId = (await service.upload(file, signal)).trim();
    return uploadId ? { status: 'ready', uploadId } : { status: 'error' };
  } catch (error) {
    return { status: 'error', errorMessage: uploadErrorMessage(error) };
  }
}

function uploadErrorMessage(error: unknown): string | undefined {
  const message = error instanceof Error ? error.message.trim() : '';
  // Object() turns null and undefined into an empty object, so the property can be read from
  // whatever was thrown.
  const { requestId } = Object(error) as { requestId?: unknown };
  const id = typeof requestId === 'string' ? requestId.trim() : '';
  // With the id r1, "Failed in r1" stays as it is, while "Too large" becomes "Too large (Request
  // ID: r1)".
  if (!id || message.includes(id)) return message || undefined;
  return message ? `${message} (Request ID: ${id})` : `Request ID: ${id}`;
}
