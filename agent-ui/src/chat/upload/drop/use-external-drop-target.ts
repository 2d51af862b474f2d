/*
 * Lets files from outside be dropped at a chosen place in a row of attachments. During the drag,
 * the items are measured in the DOM and the nearest one is kept as the target to show. On the drop
 * the place is measured afresh, now that the files can be read, and turned into insert options for
 * the caller. The handlers must sit on an element that contains the items, which are found by
 * their data-uploader-uid attribute.
 */
import { fileMimeType, mediaKindOfMime } from '@agent-ui/chat/media/file-types';
import { type DragEvent, type HTMLAttributes, useState } from 'react';
import type { DropTarget } from '../list/sorting';
import type { InsertOptions, UploadFileRecord } from '../upload-types';
import { droppedFiles, dropTargetAt, isExternalFileDrag } from './drop-position';

export type DropHandlers = Pick<
  HTMLAttributes<HTMLElement>,
  'onDragEnter' | 'onDragOver' | 'onDragLeave' | 'onDrop'
>;

/** Tracks files that are dragged over a row of attachments, and adds them where they are dropped. */
export function useExternalDropTarget(
  fileList: UploadFileRecord[],
  onDropFiles: (files: File[], options: InsertOptions) => void,
) {
  const [isDragging, setDragging] = useState(false);
  const [target, setTarget] = useState<DropTarget>();
  const reset = () => {
    setDragging(false);
    setTarget(undefined);
  };

  const track = (event: DragEvent) => {
    if (!claim(event)) return;
    setDragging(true);
    // The dragged files can't be read before the drop, so any item may show as replaceable.
    const next = dropTargetAt(event.clientX, measureItems(event.currentTarget), () => true);
    // dragover fires continually and each call builds a new target object, so the fields are
    // compared to avoid needless renders.
    if (next?.uid !== target?.uid || next?.position !== target?.position) setTarget(next);
  };
  const onDrop = (event: DragEvent) => {
    if (!claim(event)) return;
    reset();
    const files = droppedFiles(event.dataTransfer);
    if (!files.length) return;
    // Two images dropped on an image may replace it; an image and a video may not, and land beside
    // it instead.
    const isSameKind = (uid: string) => {
      const kind = mediaKindOfMime(fileMimeType(fileList.find((record) => record.uid === uid) ?? {}));
      return kind !== undefined && files.every((file) => mediaKindOfMime(fileMimeType(file)) === kind);
    };
    onDropFiles(
      files,
      insertOptions(fileList, dropTargetAt(event.clientX, measureItems(event.currentTarget), isSameKind)),
    );
  };
  const onDragLeave = (event: DragEvent) => {
    // A drop area around the list counts enters against leaves, so it must hear of neither.
    if (claim(event) && !event.currentTarget.contains(event.relatedTarget as Node | null)) reset();
  };

  const handlers: DropHandlers = { onDragEnter: track, onDragOver: track, onDragLeave, onDrop };
  return { isDragging, target, handlers };
}

/**
 * Preventing the default matters on dragover too, because a browser fires drop only where that was
 * done.
 */
function claim(event: DragEvent): boolean {
  if (!isExternalFileDrag(event.dataTransfer)) return false;
  event.preventDefault();
  event.stopPropagation();
  return true;
}

function measureItems(container: Element) {
  return [...container.querySelectorAll<HTMLElement>('[data-uploader-uid]')].map((item) => {
    const { left, width } = item.getBoundingClientRect();
    return { uid: item.dataset.uploaderUid!, centre: left + width / 2 };
  });
}

/**
 * In a list a, b, c, "before" b inserts before b, "after" b inserts before c, and "over" b does
 * the same but also replaces b. After the last item beforeInsertUid is undefined.
 */
function insertOptions(fileList: UploadFileRecord[], target: DropTarget | undefined): InsertOptions {
  if (!target) return {};
  if (target.position === 'before') return { beforeInsertUid: target.uid };
  const following = fileList[fileList.findIndex(({ uid }) => uid === target.uid) + 1];
  return { beforeInsertUid: following?.uid, replaceUid: target.position === 'over' ? target.uid : undefined };
}
