import { Button } from '@ui-base/controls/primitives/button';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { UploadIcon } from '@workspace-ui/icons/interface-icons';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { useRef } from 'react';
import { compileCardLabels } from '../compile-card-labels';
import { formatByteSize } from './skill-upload';

interface SkillFileFieldProps {
  file: File | undefined;
  busy: boolean;
  /** Called with no files to remove the chosen one. */
  onChoose(files: File[]): void;
}

/** A drop zone, or the file that was chosen in it. */
export function SkillFileField({ file, busy, onChoose }: SkillFileFieldProps) {
  const labels = compileCardLabels();
  const chooser = useRef<HTMLInputElement>(null);

  if (file) {
    return (
      <div className="kx-halvet-bot__compile-skill-file">
        {FileTypeIcon(file.name, { size: 20 })}
        <span className="kx-halvet-bot__compile-skill-file-meta">
          <span title={file.name}>{file.name}</span>
          <small>{formatByteSize(file.size)}</small>
        </span>
        {busy ? (
          <small role="status">{labels.skillFileUploading}</small>
        ) : (
          <Button
            variant="text"
            size="small"
            aria-label={labels.removeSkillFile}
            onClick={() => onChoose([])}
          >
            <RemoveIcon width={14} height={14} aria-hidden="true" />
          </Button>
        )}
      </div>
    );
  }
  return (
    <>
      <Button
        className="kx-halvet-bot__compile-skill-drop"
        autoFocus
        onClick={() => chooser.current?.click()}
        onDragOver={(event) => event.preventDefault()}
        onDrop={(event) => {
          event.preventDefault();
          onChoose([...event.dataTransfer.files]);
        }}
      >
        <UploadIcon width={20} height={20} aria-hidden="true" />
        {labels.chooseSkillFile}
      </Button>
      <input
        ref={chooser}
        type="file"
        accept=".md"
        hidden
        onChange={({ target }) => {
          onChoose([...(target.files ?? [])]);
          // Lets the user choose the same file again.
          target.value = '';
        }}
      />
    </>
  );
}
