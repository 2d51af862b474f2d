import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { type DragEvent, type ReactNode, useState } from 'react';
import { LOCAL_UPLOAD_MAX_RESOURCE_COUNT as LIMIT } from './validate-local-upload-file';

interface LocalUploadDropzoneProps {
  language: InterfaceLanguage;
  isDisabled: boolean;
  /** The buttons that open the pickers. */
  children: ReactNode;
  /** Called synchronously inside the drop event. */
  onDrop(transfer: DataTransfer): void;
}

export function LocalUploadDropzone({ language, isDisabled, children, onDrop }: LocalUploadDropzoneProps) {
  const text = textIn(language);
  // Child elements fire enter and leave events too, so the events are counted.
  const [dragDepth, setDragDepth] = useState(0);

  function handleDrop(event: DragEvent) {
    event.preventDefault();
    setDragDepth(0);
    if (!isDisabled) onDrop(event.dataTransfer);
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the buttons inside are the keyboard's way to add files
    <div
      className="kx-upload__dropzone"
      data-dragging={(dragDepth > 0 && !isDisabled) || undefined}
      onDragEnter={() => setDragDepth((depth) => depth + 1)}
      onDragLeave={() => setDragDepth((depth) => Math.max(0, depth - 1))}
      onDragOver={(event) => event.preventDefault()}
      onDrop={handleDrop}
    >
      <svg width="72" height="56" viewBox="0 0 72 56" aria-hidden="true">
        <path d="M20 4h22l10 10v26H20zM42 4v10h10" />
        <path d="M6 34h17l4 7h18l4-7h17v15a4 4 0 0 1-4 4H10a4 4 0 0 1-4-4z" />
        <path d="M36 33V18m-6 6 6-6 6 6" />
      </svg>
      <b>
        {text('拖拽文件到此处，或点击下方按钮上传', 'Drag files here or click the buttons below to upload')}
      </b>
      <p className="kx-import__hint">
        {text(
          '支持 PDF、Word、Excel、PPT、TXT、CSV、EPUB 等文档，以及 PNG、JPEG、GIF、SVG 等图片格式；',
          'Supports PDF, Word, Excel, PPT, TXT, CSV, EPUB and other documents, as well as PNG, JPEG, GIF, SVG images;',
        )}
        <br />
        {text(
          `同时支持目录上传，单次最多可上传 ${LIMIT} 个文件`,
          `Folder upload is also supported (up to ${LIMIT} files at a time)`,
        )}
      </p>
      <div className="kx-import__row">{children}</div>
    </div>
  );
}
