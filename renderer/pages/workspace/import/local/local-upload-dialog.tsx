import { useNotices } from '@renderer/components/actions/notices';
import { textIn } from '@renderer/language/pick-text';
import { Button } from 'antd';
import { type RepeatableForm, RepeatableImport } from '../flow/repeatable-import';
import { SHARED_RESOURCES_ROOT } from '../flow/resource-roots';
import { useStartImport } from '../flow/use-start-import';
import type { ImportRunDialogProps } from '../import-dialog-props';
import { DialogButtons, DialogFields } from '../import-frame';
import { SaveToDirectoryPicker } from '../target/save-to-directory-picker';
import { localImportItems } from './local-import-items';
import { LocalUploadForm } from './local-upload-form';
import type { LocalUploadLayout } from './local-upload-form-props';
import { createLocalUploadTranslate } from './local-upload-texts';
import { localUploads, rowsToRepeat } from './local-uploads';
import type { LocalUploadResourceItem } from './sources/local-upload-item';
import {
  formatLocalFileSize,
  LOCAL_UPLOAD_MAX_FILE_BYTES,
  validateLocalUploadFile,
} from './validate-local-upload-file';

const MAX_RESOURCE_COUNT = 50;

/** Uploads local files and folders. */
export function LocalUploadDialog(props: ImportRunDialogProps) {
  const { targetKey, language, onClose } = props;
  return (
    <RepeatableImport
      showsProgress
      imports={localUploads}
      importKey={targetKey}
      language={language}
      onClose={onClose}
    >
      {(form) => <SelectionForm {...props} form={form} />}
    </RepeatableImport>
  );
}

interface SelectionFormProps extends ImportRunDialogProps {
  form: RepeatableForm<readonly LocalUploadResourceItem[]>;
}

function SelectionForm({ form: { attempt, keep, closeButton }, ...props }: SelectionFormProps) {
  const { language, userId, targetKey } = props;
  const text = textIn(language);
  const translate = createLocalUploadTranslate(language);
  const { toast } = useNotices();
  const startImport = useStartImport(props);

  function submit(items: LocalUploadResourceItem[], target: string): true {
    const run = startImport({
      import_kind: 'file',
      items: localImportItems(items, { target, targetKey, language }),
      target,
      repeated: attempt?.run,
    });
    keep({ run, values: items });
    return true;
  }

  const renderLayout = ({ children, canSubmit, isSubmitting, onSubmit }: LocalUploadLayout) => (
    <>
      <DialogFields>{children}</DialogFields>
      <DialogButtons>
        {closeButton}
        <Button type="primary" disabled={!canSubmit} loading={isSubmitting} onClick={onSubmit}>
          {attempt ? text('再次导入', 'Import Again') : text('开始导入', 'Start Import')}
        </Button>
      </DialogButtons>
    </>
  );

  return (
    <LocalUploadForm
      retainLatestResources
      initialItems={attempt && rowsToRepeat(attempt)}
      initialParentUri={attempt?.run.target ?? SHARED_RESOURCES_ROOT}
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
