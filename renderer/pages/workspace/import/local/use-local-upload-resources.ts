import { useObservable } from '@ui-base/state/use-observable';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect, useState } from 'react';
import { LocalUploadStore, type LocalUploadStoreOptions } from './local-upload-store';
import { type LocalUploadTranslate, unreadableText } from './local-upload-texts';

interface LocalUploadResourcesOptions extends Omit<LocalUploadStoreOptions, 'readError'> {
  translate: LocalUploadTranslate;
}

const PLACEHOLDER_DELAY_MS = 300;

/** Holds the rows of one upload form, whose limits are fixed at mount. Reading stops when the form unmounts. */
export function useLocalUploadResources(options: LocalUploadResourcesOptions) {
  const { initialItems, maxResourceCount, retentionLimit, translate } = options;
  const readError = useStableCallback(() => unreadableText(translate));
  const validateFile = useStableCallback(options.validateFile);
  const warnOnLimit = useStableCallback(options.warnOnLimit);
  const [store] = useState(
    () =>
      new LocalUploadStore({
        initialItems,
        maxResourceCount,
        retentionLimit,
        readError,
        validateFile,
        warnOnLimit,
      }),
  );
  const snapshot = useObservable(store);
  const { isProcessingSelection } = snapshot;
  const [isReadingLong, setReadingLong] = useState(false);

  useEffect(() => () => store.clear(), [store]);

  useEffect(() => {
    if (!isProcessingSelection) return;
    const timer = setTimeout(() => setReadingLong(true), PLACEHOLDER_DELAY_MS);
    return () => {
      clearTimeout(timer);
      setReadingLong(false);
    };
  }, [isProcessingSelection]);

  return { store, ...snapshot, isReadingLong };
}
