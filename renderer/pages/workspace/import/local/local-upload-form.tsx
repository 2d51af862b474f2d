import './local-upload-form.css';
import { FileIcon, FolderIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Button } from 'antd';
import { type ReactNode, useState } from 'react';
import { SHARED_RESOURCES_ROOT } from '../flow/resource-roots';
import { DialogButtons, DialogFields, FieldGroup } from '../import-frame';
import { SaveToDirectoryPicker } from '../target/save-to-directory-picker';
import { LocalUploadDropzone } from './local-upload-dropzone';
import { LocalUploadResourceList } from './local-upload-resource-list';
import { readDroppedSources } from './sources/local-sources';
import type { LocalUploadResourceItem } from './sources/local-upload-item';
import { useLocalUploadPickers } from './use-local-upload-pickers';
import { useLocalUploadResources } from './use-local-upload-resources';
import { LOCAL_UPLOAD_MAX_RESOURCE_COUNT as LIMIT } from './validate-local-upload-file';

interface LocalUploadFormProps {
  language: InterfaceLanguage;
  userId?: string;
  /** Disables every control. */
  isSubmitting: boolean;
  /** Shown below the target field. */
  progress: ReactNode;
  onCancel(): void;
  onSubmit(items: LocalUploadResourceItem[], target: string): void;
}

// React's types don't know this attribute.
const FOLDER_INPUT = { webkitdirectory: '' };

/** Gathers local files and folders and a target directory. */
export function LocalUploadForm({
  language,
  userId,
  isSubmitting,
  progress,
  onCancel,
  onSubmit,
}: LocalUploadFormProps) {
  const text = textIn(language);
  const [target, setTarget] = useState(SHARED_RESOURCES_ROOT);
  const { store, items, isProcessingSelection, isReadingLong } = useLocalUploadResources(language);
  const pickers = useLocalUploadPickers(language, (sources) => store.append(sources));
  const isReading = isProcessingSelection || pickers.isPickerResolvingSelection;
  const showsPlaceholder = isReadingLong || pickers.isPickerResolvingSelection;
  const showsList = items.length > 0 || showsPlaceholder;
  const canSubmit = !isSubmitting && !isReading && items.some(({ status }) => status === 'pending');

  const addButtons = (
    <>
      <Button
        size="small"
        icon={<FileIcon size={14} />}
        disabled={isSubmitting}
        onClick={pickers.openFilePicker}
      >
        {text('添加文件', 'Add file')}
      </Button>
      <Button
        size="small"
        icon={<FolderIcon size={14} />}
        disabled={isSubmitting}
        onClick={pickers.openDirectoryPicker}
      >
        {text('添加文件夹', 'Add folder')}
      </Button>
    </>
  );
  const label = (
    <>
      {text('上传资源', 'Upload resources')}
      <span className="kx-upload__required" aria-hidden="true">
        *
      </span>
      {showsList && (
        <span className="kx-import__hint">{`${items.length}/${LIMIT} ${text('资源', 'resources')}`}</span>
      )}
    </>
  );

  return (
    <>
      <DialogFields>
        <FieldGroup label={label} actions={showsList && addButtons}>
          {showsList ? (
            <LocalUploadResourceList
              items={items}
              language={language}
              showsPlaceholder={showsPlaceholder}
              isLocked={isSubmitting || isReading}
              onRemove={(item) => store.remove(item)}
            />
          ) : (
            <LocalUploadDropzone
              language={language}
              isDisabled={isSubmitting}
              onDrop={(transfer) => store.append(readDroppedSources(transfer, LIMIT))}
            >
              {addButtons}
            </LocalUploadDropzone>
          )}
        </FieldGroup>
        <SaveToDirectoryPicker
          value={target}
          userId={userId}
          language={language}
          isDisabled={isSubmitting}
          onChange={setTarget}
        />
        {progress}
      </DialogFields>
      <input
        ref={pickers.fileInputRef}
        hidden
        multiple
        type="file"
        onChange={(event) => pickers.handleFileChange(event.target)}
      />
      <input
        ref={pickers.directoryInputRef}
        hidden
        multiple
        type="file"
        {...FOLDER_INPUT}
        onChange={(event) => pickers.handleDirectoryChange(event.target)}
      />
      <DialogButtons>
        <Button type="text" disabled={isSubmitting} onClick={onCancel}>
          {text('取消', 'Cancel')}
        </Button>
        <Button
          type="primary"
          disabled={!canSubmit}
          loading={isSubmitting}
          onClick={() => onSubmit(store.takeReadyItems(), target)}
        >
          {text('开始导入', 'Start Import')}
        </Button>
      </DialogButtons>
    </>
  );
}
