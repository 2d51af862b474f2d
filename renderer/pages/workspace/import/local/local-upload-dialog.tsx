import { useNotices } from '@renderer/components/actions/notices';
import { textIn } from '@renderer/language/pick-text';
import { useMounted } from '@ui-base/state/use-mounted';
import { Button } from 'antd';
import { useEffect, useState } from 'react';
import { SHARED_RESOURCES_ROOT } from '../flow/resource-roots';
import { useStartImport } from '../flow/use-start-import';
import type { ImportRunDialogProps } from '../import-dialog-props';
import { DialogButtons, DialogFields } from '../import-frame';
import { SaveToDirectoryPicker } from '../target/save-to-directory-picker';
import { localImportItems } from './local-import-items';
import { LocalUploadForm } from './local-upload-form';
import type { LocalUploadLayout } from './local-upload-form-props';
import { createLocalUploadTranslate } from './local-upload-texts';
import { forgetUpload, itemsToRepeat, keepUpload, type LocalUpload, latestUpload } from './local-uploads';
import type { LocalUploadResourceItem } from './sources/local-upload-item';
import { UploadRunView } from './upload-run-view';
import {
  formatLocalFileSize,
  LOCAL_UPLOAD_MAX_FILE_BYTES,
  validateLocalUploadFile,
} from './validate-local-upload-file';

const MAX_RESOURCE_COUNT = 50;
const CLOSE_DELAY_MS = 600;

/**
 * Uploads local files and folders. The upload itself lives outside the dialog: when the dialog is opened again, it
 * shows the upload under way, or offers what has failed.
 */
export function LocalUploadDialog(props: ImportRunDialogProps) {
  const { targetKey, language, onClose } = props;
  const isMounted = useMounted();
  const [upload, setUpload] = useState(() => latestUpload(targetKey));
  const [isRunning, setRunning] = useState(() => upload?.run.getSnapshot().isEnded === false);

  useEffect(() => {
    if (!upload || !isRunning) return;
    let isCurrent = true;
    void upload.run.ended.then(() => {
      if (!isCurrent || !isMounted.current) return;
      if (itemsToRepeat(upload).length === 0) setTimeout(onClose, CLOSE_DELAY_MS);
      else setRunning(false);
    });
    return () => {
      isCurrent = false;
    };
  }, [upload, isRunning, isMounted, onClose]);

  if (upload && isRunning) {
    const addMore = () => {
      setUpload(undefined);
      setRunning(false);
    };
    return <UploadRunView upload={upload} language={language} onClose={onClose} onAddMore={addMore} />;
  }
  const start = (started: LocalUpload) => {
    keepUpload(targetKey, started, upload);
    setUpload(started);
    setRunning(true);
  };
  return <SelectionForm {...props} repeated={upload} onStart={start} />;
}

interface SelectionFormProps extends ImportRunDialogProps {
  /** An ended upload, whose failed items are offered again. */
  repeated?: LocalUpload;
  onStart(upload: LocalUpload): void;
}

function SelectionForm({ repeated, onStart, ...props }: SelectionFormProps) {
  const { language, userId, targetKey, onClose } = props;
  const text = textIn(language);
  const translate = createLocalUploadTranslate(language);
  const { toast, closeFailure } = useNotices();
  const startImport = useStartImport(props);
  const discard = () => {
    if (repeated) {
      forgetUpload(targetKey, repeated);
      closeFailure(repeated.run.id);
    }
    onClose();
  };

  function submit(items: LocalUploadResourceItem[], target: string): true {
    const run = startImport({
      import_kind: 'file',
      items: localImportItems(items, { target, targetKey, language }),
      target,
      repeated: repeated?.run,
    });
    onStart({ run, items });
    return true;
  }

  const renderLayout = ({ children, canSubmit, isSubmitting, onSubmit }: LocalUploadLayout) => (
    <>
      <DialogFields>{children}</DialogFields>
      <DialogButtons>
        <Button type="text" disabled={isSubmitting} onClick={discard}>
          {repeated ? text('放弃这些项目', 'Discard These') : text('取消', 'Cancel')}
        </Button>
        <Button type="primary" disabled={!canSubmit} loading={isSubmitting} onClick={onSubmit}>
          {repeated ? text('再次导入', 'Import Again') : text('开始导入', 'Start Import')}
        </Button>
      </DialogButtons>
    </>
  );

  return (
    <LocalUploadForm
      retainLatestResources
      initialItems={repeated && itemsToRepeat(repeated)}
      initialParentUri={repeated?.run.target ?? SHARED_RESOURCES_ROOT}
      maxResourceCount={MAX_RESOURCE_COUNT}
      limitMessage={text(
        `单次最多选择 ${MAX_RESOURCE_COUNT} 个资源，已保留最近选择的项目`,
        `Up to ${MAX_RESOURCE_COUNT} resources per upload; kept the most recently selected items`,
      )}
      message={{
        error: (message) => toast('error', message),
        info: (message) => toast('info', message),
        warning: (message) => toast('warning', message),
      }}
      translate={translate}
      validateFile={(file) =>
        validateLocalUploadFile(file, LOCAL_UPLOAD_MAX_FILE_BYTES, formatLocalFileSize, translate)
      }
      renderDirectory={({ value, isDisabled, onChange }) => (
        <SaveToDirectoryPicker
          value={value}
          userId={userId}
          language={language}
          isDisabled={isDisabled}
          onChange={onChange}
        />
      )}
      renderLayout={renderLayout}
      onSubmit={submit}
    />
  );
}
