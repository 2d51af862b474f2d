import { FileIcon, FolderIcon } from '@renderer/components/icons/line-icons';
import { Button } from 'antd';
import { useEffect, useRef } from 'react';
import { FieldGroup } from '../import-frame';
import { LocalUploadDropTarget } from './local-upload-drop-target';
import { LocalUploadDropzone } from './local-upload-dropzone';
import { useLocalUploadPresentation } from './local-upload-presentation';
import { LocalUploadResourceList } from './local-upload-resource-list';
import type { LocalUploadResourceItem } from './sources/local-upload-item';

interface LocalUploadFieldProps {
  className?: string;
  items: readonly LocalUploadResourceItem[];
  cutCount: number;
  ignoredPaths: readonly string[];
  unreadablePaths: readonly string[];
  isOverLimit: boolean;
  isReading: boolean;
  isSubmitting: boolean;
  showsPlaceholder: boolean;
  onAddFile(): void;
  onAddFolder(): void;
  onDrop(transfer: DataTransfer): void;
  onRemove(item: LocalUploadResourceItem): void;
}

const MAX_NAMED_PATHS = 100;

/** The drop zone while nothing is gathered, and the list afterwards. */
export function LocalUploadField({
  className,
  items,
  cutCount,
  ignoredPaths,
  unreadablePaths,
  isOverLimit,
  isReading,
  isSubmitting,
  showsPlaceholder,
  onAddFile,
  onAddFolder,
  onDrop,
  onRemove,
}: LocalUploadFieldProps) {
  const { translate } = useLocalUploadPresentation();
  const showsList = items.length > 0 || showsPlaceholder;
  const addFileButton = useRef<HTMLButtonElement>(null);
  // The list replaces the drop zone and its buttons, and the focus falls to the page.
  useEffect(() => {
    if (showsList && document.activeElement === document.body) addFileButton.current?.focus();
  }, [showsList]);
  const addButtons = (
    <>
      <Button
        ref={addFileButton}
        size="small"
        icon={<FileIcon size={14} />}
        disabled={isSubmitting}
        onClick={onAddFile}
      >
        {translate('add_file', {}, '添加文件')}
      </Button>
      <Button size="small" icon={<FolderIcon size={14} />} disabled={isSubmitting} onClick={onAddFolder}>
        {translate('add_folder', {}, '添加文件夹')}
      </Button>
    </>
  );
  const label = (
    <>
      {translate('upload_resources', {}, '上传资源')}
      <span className="kx-upload__required" aria-hidden="true">
        *
      </span>
      {showsList && <Counter count={items.length} isOverLimit={isOverLimit} />}
    </>
  );

  return (
    <FieldGroup className={className} label={label} actions={showsList && addButtons}>
      {showsList ? (
        <LocalUploadDropTarget className="kx-upload__gathered" isDisabled={isSubmitting} onDrop={onDrop}>
          <LocalUploadResourceList
            items={items}
            showsPlaceholder={showsPlaceholder}
            isLocked={isSubmitting || isReading}
            onRemove={onRemove}
          />
        </LocalUploadDropTarget>
      ) : (
        <LocalUploadDropzone isDisabled={isSubmitting} onDrop={onDrop}>
          {addButtons}
        </LocalUploadDropzone>
      )}
      <SelectionNotes
        listedCount={items.length}
        cutCount={cutCount}
        ignoredPaths={ignoredPaths}
        unreadablePaths={unreadablePaths}
      />
    </FieldGroup>
  );
}

interface SelectionNotesProps {
  listedCount: number;
  cutCount: number;
  ignoredPaths: readonly string[];
  unreadablePaths: readonly string[];
}

/** Says what of the selection isn't in the list. */
function SelectionNotes({ listedCount, cutCount, ignoredPaths, unreadablePaths }: SelectionNotesProps) {
  const { translate } = useLocalUploadPresentation();
  return (
    <>
      {cutCount > 0 && (
        <p className="kx-import__hint" data-warning>
          {translate(
            'listed_of_total',
            { count: listedCount, total: listedCount + cutCount },
            '只列出 {count} 个，共 {total} 个；其余请分次上传',
          )}
        </p>
      )}
      <LeftOutPaths
        label={translate('ignored_paths', {}, '不上传隐藏、临时和构建生成的内容：')}
        paths={ignoredPaths}
      />
      <LeftOutPaths
        label={translate('unreadable_paths', {}, '无法读取，未加入：')}
        paths={unreadablePaths}
        isWarning
      />
    </>
  );
}

interface LeftOutPathsProps {
  label: string;
  paths: readonly string[];
  isWarning?: boolean;
}

function LeftOutPaths({ label, paths, isWarning }: LeftOutPathsProps) {
  const { translate } = useLocalUploadPresentation();
  const more = paths.length - MAX_NAMED_PATHS;
  if (paths.length === 0) return null;
  return (
    <p className="kx-import__hint kx-upload__ignored" data-warning={isWarning}>
      {label}
      {paths.slice(0, MAX_NAMED_PATHS).join(translate('separator', {}, '、'))}
      {more > 0 && translate('ignored_more', { count: more }, '，另有 {count} 项')}
    </p>
  );
}

function Counter({ count, isOverLimit }: { count: number; isOverLimit: boolean }) {
  const { translate, maxResourceCount, countFallback } = useLocalUploadPresentation();
  const params = {
    placeholder1: count,
    local_upload_max_resource_count: maxResourceCount,
    LOCAL_UPLOAD_MAX_RESOURCE_COUNT: maxResourceCount,
  };
  return (
    <span className="kx-import__hint" data-failed={isOverLimit || undefined}>
      {translate(
        '{placeholder1}/{local_upload_max_resource_count}_资源',
        params,
        countFallback ?? '{placeholder1}/{local_upload_max_resource_count} 资源',
      )}
    </span>
  );
}
