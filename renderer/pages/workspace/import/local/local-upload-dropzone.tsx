import type { ReactNode } from 'react';
import { LocalUploadDropTarget } from './local-upload-drop-target';
import { useLocalUploadPresentation } from './local-upload-presentation';

interface LocalUploadDropzoneProps {
  isDisabled: boolean;
  /** The buttons that open the pickers. */
  children: ReactNode;
  /** Called synchronously inside the drop event. */
  onDrop(transfer: DataTransfer): void;
}

export function LocalUploadDropzone({ isDisabled, children, onDrop }: LocalUploadDropzoneProps) {
  const { translate, maxResourceCount, supportedFormatsFallback } = useLocalUploadPresentation();
  return (
    <LocalUploadDropTarget className="kx-upload__dropzone" isDisabled={isDisabled} onDrop={onDrop}>
      <svg width="72" height="56" viewBox="0 0 72 56" aria-hidden="true">
        <path d="M20 4h22l10 10v26H20zM42 4v10h10" />
        <path d="M6 34h17l4 7h18l4-7h17v15a4 4 0 0 1-4 4H10a4 4 0 0 1-4-4z" />
        <path d="M36 33V18m-6 6 6-6 6 6" />
      </svg>
      <b>
        {translate(
          'drag_files_here_or_click_the_buttons_below_to_upload',
          {},
          '拖拽文件到此处，或点击下方按钮上传',
        )}
      </b>
      <p className="kx-import__hint">
        {translate(
          'support_pdf__word__excel__ppt__txt__csv__epub_and_other_documents__as_well_as_pn',
          {},
          supportedFormatsFallback ??
            '支持 PDF、Word、Excel、PPT、TXT、CSV、EPUB 等文档，以及 PNG、JPEG、GIF、SVG 等图片格式；',
        )}
        <br />
        {translate(
          'at_the_same_time__it_supports_directory_upload__and_can_upload_up_to_100_files_a',
          { local_upload_max_resource_count: maxResourceCount },
          '同时支持目录上传，单次最多可上传 {local_upload_max_resource_count} 个文件',
        )}
      </p>
      <div className="kx-import__row">{children}</div>
    </LocalUploadDropTarget>
  );
}
