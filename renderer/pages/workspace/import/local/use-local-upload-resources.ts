import { useNotices } from '@renderer/components/actions/notices';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { useObservable } from '@ui-base/state/use-observable';
import { useEffect, useState } from 'react';
import { LocalUploadStore } from './local-upload-store';
import {
  LOCAL_UPLOAD_MAX_RESOURCE_COUNT as LIMIT,
  validateLocalUploadFile,
} from './validate-local-upload-file';

const PLACEHOLDER_DELAY_MS = 300;

/** Holds the rows of one upload form. Reading stops when the form unmounts. */
export function useLocalUploadResources(language: InterfaceLanguage) {
  const text = textIn(language);
  const { toast } = useNotices();
  const [store] = useState(
    () =>
      new LocalUploadStore({
        limit: LIMIT,
        readError: text('未读取到待上传文件', 'Could not read the selected file'),
        validateFile: (file) => validateLocalUploadFile(file, language),
        onLimit: () =>
          toast(
            'warning',
            text(
              `单次最多选择 ${LIMIT} 个资源，已保留最近选择的项目`,
              `Up to ${LIMIT} resources per upload; kept the most recently selected items`,
            ),
          ),
      }),
  );
  const { items, isProcessingSelection } = useObservable(store);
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

  return { store, items, isProcessingSelection, isReadingLong };
}
