import { useObservable } from '@ui-base/state/use-observable';
import { useEffect, useMemo } from 'react';
import type { AttachmentUploadService } from './attachment-upload';
import { createAttachmentUploadStore } from './attachment-upload-store';

/** Keeps the attachments of one conversation, which is identified by its `send`. Spread `props` onto the panel. */
export function useAttachmentUploads(
  service: AttachmentUploadService | undefined,
  send: unknown,
  signal?: AbortSignal,
) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another conversation starts with an empty list
  const store = useMemo(() => createAttachmentUploadStore(service, signal), [service, send, signal]);
  useEffect(() => {
    signal?.addEventListener('abort', store.clear);
    return () => {
      signal?.removeEventListener('abort', store.clear);
      store.clear();
    };
  }, [store, signal]);
  const attachments = useObservable(store);
  return {
    clear: store.clear,
    removeSent: store.removeSent,
    props: service && {
      accept: service.accept,
      attachments,
      onAttachmentRemove: store.remove,
      onFilesAdded: store.add,
    },
  };
}
