import { useNotices } from '@renderer/components/actions/notices';
import { textIn } from '@renderer/language/pick-text';
import { RendererTelemetry } from '@renderer/platform/telemetry/renderer-telemetry';
import { trackUnfinishedWork } from '@renderer/platform/unfinished-work';
import { Button } from 'antd';
import { useState } from 'react';
import { messageOf } from '../flow/message-of';
import { SHARED_RESOURCES_ROOT } from '../flow/resource-roots';
import type { ImportDialogProps } from '../import-dialog-props';
import { DialogButtons, DialogFields } from '../import-frame';
import { SaveToDirectoryPicker } from '../target/save-to-directory-picker';
import { LocalUploadForm } from './local-upload-form';
import type { LocalUploadLayout } from './local-upload-form-props';
import { createLocalUploadTranslate } from './local-upload-texts';
import { type LocalUploadProgress, runLocalUpload } from './run-local-upload';
import type { LocalUploadResourceItem } from './sources/local-upload-item';
import { UploadProgressBox } from './upload-progress-box';
import {
  formatLocalFileSize,
  LOCAL_UPLOAD_MAX_FILE_BYTES,
  validateLocalUploadFile,
} from './validate-local-upload-file';

const MAX_RESOURCE_COUNT = 50;
const CLOSE_DELAY_MS = 600;

/** Uploads local files and folders. A run goes on if the dialog is closed. */
export function LocalUploadDialog({ language, userId, onClose, onImported }: ImportDialogProps) {
  const text = textIn(language);
  const translate = createLocalUploadTranslate(language);
  const { toast } = useNotices();
  const [formGeneration, setFormGeneration] = useState(0);
  const [progress, setProgress] = useState<LocalUploadProgress>();

  /** Returns whether the dialog's work is done. */
  async function upload(items: LocalUploadResourceItem[], target: string): Promise<boolean> {
    const { fileUris, failedCount } = await runLocalUpload({
      items,
      target,
      language,
      onProgress: setProgress,
      onFailure: (message) => toast('error', message),
    });
    const lastUri = fileUris.at(-1);
    if (!lastUri) return false;
    RendererTelemetry.track('resource_imported', { import_kind: 'file', outcome: 'success' });
    toast(
      'success',
      text(
        `已提交 ${fileUris.length} 个资源到 ${target}`,
        `Submitted ${fileUris.length} resource(s) to ${target}`,
      ),
    );
    onImported(lastUri);
    return failedCount === 0;
  }

  async function run(items: LocalUploadResourceItem[], target: string): Promise<void> {
    try {
      if (await trackUnfinishedWork(upload(items, target))) return void setTimeout(onClose, CLOSE_DELAY_MS);
    } catch (error) {
      setProgress(undefined);
      toast(
        'error',
        messageOf(error) || translate('import_failed__please_try_again', {}, '导入失败，请重试'),
      );
    }
    setFormGeneration((generation) => generation + 1);
  }

  const renderLayout = ({ children, canSubmit, isSubmitting, onSubmit }: LocalUploadLayout) => (
    <>
      <DialogFields>
        {children}
        {progress && <UploadProgressBox progress={progress} />}
      </DialogFields>
      <DialogButtons>
        <Button type="text" disabled={isSubmitting} onClick={onClose}>
          {text('取消', 'Cancel')}
        </Button>
        <Button type="primary" disabled={!canSubmit} loading={isSubmitting} onClick={onSubmit}>
          {text('开始导入', 'Start Import')}
        </Button>
      </DialogButtons>
    </>
  );

  return (
    <LocalUploadForm
      key={formGeneration}
      retainLatestResources
      initialParentUri={SHARED_RESOURCES_ROOT}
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
      onSubmit={(items, target) => {
        void run(items, target);
        return true;
      }}
    />
  );
}
