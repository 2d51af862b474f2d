/*
 * Shows attachments as a plain list or, when they may be reordered, inside SortableUploadList.
 * Both ways share one renderItem, so the items look the same in either. Props that the list
 * doesn't use itself are handed on to the items as their options.
 */
import './upload-file-list.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { fileKindFlags } from '@agent-ui/chat/media/file-types';
import type { UploadFileRecord } from '../upload-types';
import { SortableUploadList } from './sortable-upload-list';
import type { DropTarget } from './sorting';
import { type UploadItemOptions, UploadListItem } from './upload-list-item';

export interface UploadFileListProps extends UploadItemOptions {
  fileList: UploadFileRecord[];
  /** "auto" shows tiles when every file is an image, video or audio, and rows otherwise. */
  displayMode?: 'auto' | 'media' | 'file';
  readonly?: boolean;
  /**
   * Has no effect when `readonly` is set.
   */
  dragAndDropEnabled?: boolean;
  /**
   * Shown by the sortable list only, so it is ignored when reordering is off.
   */
  externalTarget?: DropTarget;
  removeFile?(record: UploadFileRecord): void;
  /** Receives the list in its new order. */
  onChange?(fileList: UploadFileRecord[]): void;
  onDragStateChange?(isDragging: boolean): void;
}

export function UploadFileList({
  fileList,
  displayMode = 'auto',
  readonly = false,
  dragAndDropEnabled = true,
  externalTarget,
  removeFile,
  onChange,
  onDragStateChange,
  ...itemOptions
}: UploadFileListProps) {
  const className = useBlockClass('upload-file-list');
  if (!fileList.length) return null;

  // A single file of another kind switches the whole list: two images and a PDF all appear as
  // rows.
  const automaticMode = fileList.every((record) => fileKindFlags(record).isMedia) ? 'media' : 'file';
  // The key serves the plain list; the sortable one sets its own on the element around each item.
  // In a read-only list onRemove is left out, which takes the remove button away.
  const renderItem = (record: UploadFileRecord) => (
    <UploadListItem
      key={record.uid}
      record={record}
      mode={displayMode === 'auto' ? automaticMode : displayMode}
      options={itemOptions}
      onRemove={readonly ? undefined : removeFile}
    />
  );
  return (
    <div className={className}>
      {readonly || !dragAndDropEnabled ? (
        fileList.map(renderItem)
      ) : (
        <SortableUploadList
          fileList={fileList}
          externalTarget={externalTarget}
          renderItem={renderItem}
          onChange={onChange}
          onDragStateChange={onDragStateChange}
        />
      )}
    </div>
  );
}
