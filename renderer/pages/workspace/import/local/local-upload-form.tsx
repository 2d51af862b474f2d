import './local-upload-form.css';
import { useState } from 'react';
import { messageOf } from '../flow/message-of';
import { useFilledField } from '../import-frame';
import { LocalUploadField } from './local-upload-field';
import type { LocalUploadFormProps } from './local-upload-form-props';
import { LocalUploadPresentationContext } from './local-upload-presentation';
import { readDroppedSources } from './sources/local-sources';
import { markSameNames } from './sources/mark-same-names';
import { useLocalUploadPickers } from './use-local-upload-pickers';
import { useLocalUploadResources } from './use-local-upload-resources';

// React's types don't know this attribute.
const FOLDER_INPUT = { webkitdirectory: '' };

/** Gathers local files and folders and a target directory. The owner draws the frame and does the upload. */
export function LocalUploadForm({
  initialItems,
  initialParentUri,
  inputClassName,
  limitMessage,
  message,
  retainLatestResources = false,
  submissionEnabled = true,
  validateFile,
  onSubmit,
  renderDirectory,
  renderLayout,
  ...presentation
}: LocalUploadFormProps) {
  const { maxResourceCount, translate } = presentation;
  const retentionLimit = retainLatestResources ? maxResourceCount : Number.POSITIVE_INFINITY;
  const [target, setTarget] = useState(initialParentUri);
  const [isSubmitting, setSubmitting] = useState(false);
  const selection = useLocalUploadResources({
    initialItems,
    maxResourceCount,
    retentionLimit,
    translate,
    validateFile,
    warnOnLimit: () => message.warning(limitMessage),
  });
  const { store, isProcessingSelection, isReadingLong, cutCount, ignoredPaths, unreadablePaths } = selection;
  const { items, hasSameNames } = markSameNames(
    selection.items,
    translate('same_name', {}, '与另一项同名，请移除其中一个'),
  );
  const pickers = useLocalUploadPickers({
    retentionLimit,
    message,
    translate,
    onPicked: (sources) => store.append(sources),
  });
  useFilledField(items.length > 0 || isProcessingSelection);
  const isReading = isProcessingSelection || pickers.isPickerResolvingSelection;
  const isOverLimit = items.length > maxResourceCount;
  const readyItems = items.filter(({ status }) => status === 'pending' || status === 'failed');
  const isComplete = target !== '' && readyItems.length > 0 && !isOverLimit && !isReading && !hasSameNames;
  const canSubmit = submissionEnabled && isComplete && !isSubmitting;

  async function submit(): Promise<void> {
    if (!canSubmit) return;
    setSubmitting(true);
    try {
      if (await onSubmit(readyItems, target)) return store.removeAll(readyItems);
    } catch (error) {
      message.error(messageOf(error) || translate('import_failed__please_try_again', {}, '导入失败，请重试'));
    }
    setSubmitting(false);
  }

  const children = (
    <LocalUploadPresentationContext value={presentation}>
      <LocalUploadField
        className={inputClassName}
        items={items}
        cutCount={cutCount}
        ignoredPaths={ignoredPaths}
        unreadablePaths={unreadablePaths}
        isOverLimit={isOverLimit}
        isReading={isReading}
        isSubmitting={isSubmitting}
        showsPlaceholder={isReadingLong || pickers.isPickerResolvingSelection}
        onAddFile={pickers.openFilePicker}
        onAddFolder={pickers.openDirectoryPicker}
        onDrop={(transfer) => store.append(readDroppedSources(transfer, retentionLimit))}
        onRemove={(item) => store.remove(item)}
      />
      {renderDirectory({ value: target, isDisabled: isSubmitting, onChange: setTarget })}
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
    </LocalUploadPresentationContext>
  );
  return renderLayout({ children, canSubmit, isSubmitting, onSubmit: submit });
}
