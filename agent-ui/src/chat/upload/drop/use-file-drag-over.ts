import { type DragEvent, useState } from 'react';

/** Returns whether files are dragged over an element, and hands over the files that are dropped on it. */
export function useFileDragOver(onDropFiles: (files: File[]) => void, disabled = false) {
  // Every child that the pointer crosses fires its own enter and leave.
  const [depth, setDepth] = useState(0);
  const forFiles = (handle: (event: DragEvent) => void) => (event: DragEvent) => {
    if (disabled || !event.dataTransfer.types.includes('Files')) return;
    event.preventDefault();
    handle(event);
  };
  const handlers = {
    onDragEnter: forFiles(() => setDepth((count) => count + 1)),
    onDragLeave: forFiles(() => setDepth((count) => Math.max(count - 1, 0))),
    onDragOver: forFiles(({ dataTransfer }) => {
      dataTransfer.dropEffect = 'copy';
    }),
    onDrop: forFiles(({ dataTransfer: { files } }) => {
      setDepth(0);
      if (files.length) onDropFiles([...files]);
    }),
  };
  // A child that takes the drop for itself stops the event, but the drag is over all the same.
  return { isDragging: depth > 0 && !disabled, handlers: { ...handlers, onDropCapture: () => setDepth(0) } };
}
