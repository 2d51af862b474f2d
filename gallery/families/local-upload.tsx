/*
 * Shows the upload form with strict settings: at most three files, a size limit, and a checkbox
 * that must be ticked first. The parent owns the agreement and the notice, while the form calls
 * back for validation, icons, the directory field and the layout. Submitting always ends in a
 * rejected promise, so what can be seen here is the way to a failure.
 */
import { BookIcon, CloseIcon } from '@renderer/components/icons/line-icons';
import { DialogButtons } from '@renderer/pages/workspace/import/import-frame';
import { LocalUploadForm } from '@renderer/pages/workspace/import/local/local-upload-form';
import { createLocalUploadTranslate } from '@renderer/pages/workspace/import/local/local-upload-texts';
import {
  formatLocalFileSize,
  validateLocalUploadFile,
} from '@renderer/pages/workspace/import/local/validate-local-upload-file';
import { uiLocale } from '@ui-base/language/ui-language';
import { Button, Checkbox, Input } from 'antd';
import { useState } from 'react';
import { type Family, say } from '../family';

/**
 * 1,048,576 bytes. The text on supported formats names the same limit as 1 MB, so the two have to
 * change together.
 */
const MAX_FILE_BYTES = 1024 * 1024;

/** Uses the options that the desktop's dialog doesn't: a hard limit, a gate, and its own icons and texts. */
function StrictUpload() {
  // The form and the file validation share this translator, so their messages come in one
  // language.
  const translate = createLocalUploadTranslate(uiLocale());
  // Makes a round trip: the checkbox sets it, the form takes it as `submissionEnabled`, and the
  // layout gets `canSubmit` back for the button.
  const [isAgreed, setAgreed] = useState(false);
  // Errors, warnings and infos all write here, so a newer message replaces the older one.
  const [notice, setNotice] = useState('');
  // The count of 3 is repeated in `limitMessage` and must match `maxResourceCount`. The braces in
  // `countFallback` are literal characters of the string, since a quoted JSX attribute holds no
  // expressions. `renderLayout` has to place `children`, or the form's own content would be
  // missing.
  return (
    <div className="kx-import" style={{ display: 'grid', gap: 14, width: 600 }}>
      <LocalUploadForm
        initialParentUri="halvet://resources/handbook/"
        maxResourceCount={3}
        limitMessage={say('最多 3 个文件，请删除多余的', 'At most 3 files. Remove the others.')}
        countFallback="已选 {placeholder1} 个，最多 {local_upload_max_resource_count} 个"
        supportedFormatsFallback="支持 1 MB 以内的文档；"
        submissionEnabled={isAgreed}
        message={{ error: setNotice, info: setNotice, warning: setNotice }}
        translate={translate}
        validateFile={(file) => validateLocalUploadFile(file, MAX_FILE_BYTES, formatLocalFileSize, translate)}
        renderItemIcon={({ className }) => (
          <span className={className}>
            <BookIcon size={16} />
          </span>
        )}
        renderDeleteIcon={(className) => (
          <span className={className}>
            <CloseIcon size={14} />
          </span>
        )}
        renderDirectory={({ value, isDisabled, onChange }) => (
          <Input
            aria-label={say('目标目录', 'Target directory')}
            value={value}
            disabled={isDisabled}
            onChange={(event) => onChange(event.target.value)}
          />
        )}
        renderLayout={({ children, canSubmit, onSubmit }) => (
          <>
            {children}
            <Checkbox checked={isAgreed} onChange={(event) => setAgreed(event.target.checked)}>
              {say('这些文件可以共享', 'These files may be shared')}
            </Checkbox>
            <DialogButtons>
              <span role="status" className="kx-import__line">
                {notice}
              </span>
              <Button type="primary" disabled={!canSubmit} onClick={onSubmit}>
                {say('上传', 'Upload')}
              </Button>
            </DialogButtons>
          </>
        )}
        onSubmit={() => Promise.reject(new Error(say('这里没有服务端', 'The gallery has no server')))}
      />
    </div>
  );
}

export default {
  title: 'Local upload',
  examples: { 'With a hard limit and its own frame': StrictUpload },
} satisfies Family;
