/*
 * Joins a hidden file input, a drop target and an attachment list to one `Uploader`. Chosen and
 * dropped files both enter through `uploadFiles`, and the list that `useUploader` returns is what
 * gets drawn. Actions from the list and calls on `ref` reach the same uploader, so they work on
 * one shared list. The trigger and the list are built first, then either passed to the host's
 * `render` or placed in the default scrolling frame.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { classNames } from '@ui-base/text/class-names';
import {
  type ChangeEvent,
  type CSSProperties,
  type ReactNode,
  type Ref,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { acceptType } from '../media/matches-accept';
import { ScrollArea } from '../scroll-area/scroll-area';
import { DropWrapper, UploadDropOverlay } from './drop/drop-wrapper';
import { type DropHandlers, useExternalDropTarget } from './drop/use-external-drop-target';
import { useFileDragOver } from './drop/use-file-drag-over';
import { UploadFileList, type UploadFileListProps } from './list/upload-file-list';
import type { UploadItemOptions } from './list/upload-list-item';
import { TriggerUploadButton } from './trigger-upload-button';
import type { UploadFileRecord, UploadHandle, UploadListOps } from './upload-types';
import { type UploaderProps, useUploader } from './use-uploader';

export interface UploadRenderProps {
  fileList: UploadFileRecord[];
  fileListNode: ReactNode;
  triggerNode: ReactNode;
  /** Whether files are dragged over the list, or one of its items is being sorted. */
  isDraggingForBg: boolean;
  /** Goes on the element that accepts dropped files. */
  wrapperProps: DropHandlers;
}

/**
 * `itemSize` is left out because hosts set it under the name `fileItemSize`.
 */
export interface UploadProps extends UploaderProps, Omit<UploadItemOptions, 'itemSize'> {
  ref?: Ref<UploadHandle>;
  /** A click on it opens the file chooser. */
  children?: ReactNode;
  multiple?: boolean;
  disabled?: boolean;
  tips?: ReactNode;
  /** The style of the trigger. */
  style?: CSSProperties;
  dragAndDropEnabled?: boolean;
  fileItemSize?: number;
  fileListDisplayMode?: UploadFileListProps['displayMode'];
  /**
   * Replaces the whole frame. The host then has to place the nodes and spread `wrapperProps`
   * itself, or dropped files have no target.
   */
  render?(props: UploadRenderProps): ReactNode;
  /**
   * Replaces only the list. The given `ops` are the host's means to remove, abort or retry a
   * record from its own markup.
   */
  renderUploadList?(fileList: UploadFileRecord[], ops: UploadListOps): ReactNode;
}

/** The attachment uploader: a trigger for the file chooser, and a sortable list that accepts dropped files. */
export function Upload(props: UploadProps) {
  const {
    ref,
    children,
    accept,
    multiple = true,
    disabled,
    tips,
    style,
    dragAndDropEnabled = true,
    render,
    renderUploadList,
  } = props;
  const t = useAgenticTranslation('upload');
  const block = useBlockClass('upload');
  const inputRef = useRef<HTMLInputElement>(null);
  // `fileList` is the list of this render, while `uploader.fileList` may already be ahead of it.
  // Drawing uses the first, and the handle below reads the second.
  const { uploader, fileList } = useUploader(props);
  const drop = useExternalDropTarget(fileList, (files, options) => void uploader.uploadFiles(files, options));
  const [isSorting, setSorting] = useState(false);

  const triggerUpload = () => {
    // The click handler sits on a wrapper around the trigger, so a disabled state has to be
    // checked here and can't be left to the button alone.
    if (!disabled) inputRef.current?.click();
  };
  const addChosenFiles = ({ currentTarget: input }: ChangeEvent<HTMLInputElement>) => {
    // The spread copies the files into an array before the input is cleared. `uploadFiles` still
    // reads that array after its first wait.
    void uploader.uploadFiles([...(input.files ?? [])]);
    // Otherwise choosing the same file again would fire no event.
    input.value = '';
  };
  const start = (record: UploadFileRecord) => uploader.start(record);
  const ops: UploadListOps = {
    removeFile: (record) => uploader.remove(record),
    abortFile: (record) => uploader.abort(record),
    // The upload restarts before the host hears of it, so in `onReupload` the uploader's list
    // already shows the record as uploading. The handle's `reupload` starts the upload without
    // that callback.
    reuploadFile(record) {
      start(record);
      props.onReupload?.(record);
    },
  };
  // There is no dependency list, so the handle is rebuilt on each render and `triggerUpload` sees
  // the current `disabled`.
  useImperativeHandle(ref, () => ({
    uploadFiles: (files, options) => uploader.uploadFiles(files, options),
    submitUpload: start,
    // Without a record, only those with status `init` start, so failed uploads are not retried
    // here. `filter` makes a new array first, which keeps the loop steady while each start commits
    // a changed list.
    submit: (record) =>
      (record ? [record] : uploader.fileList.filter(({ status }) => status === 'init')).forEach(start),
    abort: ops.abortFile,
    reupload: start,
    removeFile: ops.removeFile,
    deleteReq: (record) => uploader.forgetRequest(record),
    triggerUpload,
    // Reads the uploader's own list, so a caller that has just removed or added a file sees the
    // change before the next render.
    getFileList: () => uploader.fileList,
  }));

  const triggerNode = (
    <>
      <input
        ref={inputRef}
        type="file"
        style={{ display: 'none' }}
        accept={acceptType(accept)?.toString()}
        multiple={multiple}
        onChange={addChosenFiles}
      />
      <Tooltip content={tips}>
        {/* biome-ignore lint/a11y: the button inside takes the keyboard, and its click bubbles up to here */}
        <div className={`${block}-trigger`} style={style} onClick={triggerUpload}>
          {children ?? (
            <TriggerUploadButton disabled={disabled}>{t('uploadButtonLabel')}</TriggerUploadButton>
          )}
        </div>
      </Tooltip>
    </>
  );
  // A custom list gets none of the sorting or preview props that the built-in list takes below.
  const fileListNode = renderUploadList ? (
    renderUploadList(fileList, ops)
  ) : (
    <UploadFileList
      fileList={fileList}
      displayMode={props.fileListDisplayMode}
      itemSize={props.fileItemSize}
      showFileLabel={props.showFileLabel}
      previewDisabled={props.previewDisabled}
      dragAndDropEnabled={dragAndDropEnabled}
      externalTarget={drop.target}
      removeFile={ops.removeFile}
      onChange={(next) => uploader.commit(next)}
      onDragStateChange={setSorting}
      onPreview={props.onPreview}
      onPreviewVisibleChange={props.onPreviewVisibleChange}
    />
  );
  const isDraggingForBg = dragAndDropEnabled && (isSorting || drop.isDragging);
  // Without handlers, the element takes no part in file drags. Sorting inside the list depends on
  // `dragAndDropEnabled` alone, so `disabled` doesn't switch it off here.
  const wrapperProps = dragAndDropEnabled && !disabled ? drop.handlers : {};
  if (render) return render({ fileList, fileListNode, triggerNode, isDraggingForBg, wrapperProps });

  const frame = `${block}-file-list-wrapper`;
  return (
    <ScrollArea
      {...wrapperProps}
      className={classNames(`${frame}--root`, isDraggingForBg && `${frame}--dragging`)}
      viewportClassName={`${frame}--wrapper`}
    >
      {triggerNode}
      {fileListNode}
    </ScrollArea>
  );
}

Upload.TriggerUploadButton = TriggerUploadButton;
Upload.FileList = UploadFileList;
Upload.DropWrapper = DropWrapper;
Upload.DropOverlay = UploadDropOverlay;
Upload.useFileDrop = useFileDragOver;
