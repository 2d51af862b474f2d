import { FileIcon, FolderIcon } from '@renderer/components/icons/line-icons';
import { Button } from 'antd';
import { FieldGroup } from '../import-frame';
import { LocalUploadDropzone } from './local-upload-dropzone';
import { useLocalUploadPresentation } from './local-upload-presentation';
import { LocalUploadResourceList } from './local-upload-resource-list';
import type { LocalUploadResourceItem } from './sources/local-upload-item';

interface LocalUploadFieldProps {
  className?: string;
  items: readonly LocalUploadResourceItem[];
  isOverLimit: boolean;
  isReading: boolean;
  isSubmitting: boolean;
  showsPlaceholder: boolean;
  onAddFile(): void;
  onAddFolder(): void;
  onDrop(transfer: DataTransfer): void;
  onRemove(item: LocalUploadResourceItem): void;
}

/** The drop zone while nothing is gathered, and the list afterwards. */
export function LocalUploadField({
  className,
  items,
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
  const addButtons = (
    <>
      <Button size="small" icon={<FileIcon size={14} />} disabled={isSubmitting} onClick={onAddFile}>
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
        <LocalUploadResourceList
          items={items}
          showsPlaceholder={showsPlaceholder}
          isLocked={isSubmitting || isReading}
          onRemove={onRemove}
        />
      ) : (
        <LocalUploadDropzone isDisabled={isSubmitting} onDrop={onDrop}>
          {addButtons}
        </LocalUploadDropzone>
      )}
    </FieldGroup>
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
