import { type DragEvent, type ReactNode, useState } from 'react';

interface LocalUploadDropTargetProps {
  className: string;
  isDisabled: boolean;
  children: ReactNode;
  /** Called synchronously inside the drop event. */
  onDrop(transfer: DataTransfer): void;
}

/** An area that takes dropped files and folders. */
export function LocalUploadDropTarget({
  className,
  isDisabled,
  children,
  onDrop,
}: LocalUploadDropTargetProps) {
  // Child elements fire enter and leave events too, so the events are counted.
  const [dragDepth, setDragDepth] = useState(0);

  function handleDrop(event: DragEvent) {
    event.preventDefault();
    setDragDepth(0);
    if (!isDisabled) onDrop(event.dataTransfer);
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the buttons of the field are the keyboard's way to add files
    <div
      className={className}
      data-dragging={(dragDepth > 0 && !isDisabled) || undefined}
      onDragEnter={() => setDragDepth((depth) => depth + 1)}
      onDragLeave={() => setDragDepth((depth) => Math.max(0, depth - 1))}
      onDragOver={(event) => event.preventDefault()}
      onDrop={handleDrop}
    >
      {children}
    </div>
  );
}
