import './skill-file-controls.css';
import { Button } from '@ui-base/controls/primitives/button';
import { formatByteSize } from '@workspace-ui/compile/skill-upload';
import { UploadIcon } from '@workspace-ui/icons/interface-icons';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { type ChangeEvent, type DragEvent, type ReactNode, useRef } from 'react';

interface SkillDropZoneProps {
  hint: string;
  /** The file types that the chooser offers. */
  accept?: string;
  /** Ignores clicks, but keeps the focus. */
  disabled?: boolean;
  onDrop(transfer: DataTransfer): void;
  onChoose(files: File[]): void;
}

interface ChosenSkillFileProps {
  icon: ReactNode;
  name: string;
  bytes: number;
  /** Replaces the remove button while it is given. */
  status?: string;
  removeLabel: string;
  onRemove(): void;
}

/** Takes a dropped item, or opens the file chooser. */
export function SkillDropZone({ hint, accept, disabled, onDrop, onChoose }: SkillDropZoneProps) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <Button
        className="kx-halvet-bot__compile-skill-drop"
        autoFocus
        data-autofocus
        aria-disabled={disabled}
        onClick={() => !disabled && chooser.current?.click()}
        onDragOver={keepDrag}
        onDrop={(event) => {
          keepDrag(event);
          onDrop(event.dataTransfer);
        }}
      >
        <UploadIcon width={20} height={20} aria-hidden="true" />
        {hint}
      </Button>
      <input ref={chooser} type="file" accept={accept} hidden onChange={takeFiles(onChoose)} />
    </>
  );
}

export function ChosenSkillFile({ icon, name, bytes, status, removeLabel, onRemove }: ChosenSkillFileProps) {
  return (
    <div className="kx-halvet-bot__compile-skill-file">
      {icon}
      <span className="kx-halvet-bot__compile-skill-file-meta">
        <span title={name}>{name}</span>
        <small>{formatByteSize(bytes)}</small>
      </span>
      {status ? (
        <small role="status">{status}</small>
      ) : (
        <Button variant="text" size="small" aria-label={removeLabel} onClick={onRemove}>
          <RemoveIcon width={14} height={14} aria-hidden="true" />
        </Button>
      )}
    </div>
  );
}

/** Returns a change handler for a file input. */
export function takeFiles(onFiles: (files: File[]) => void) {
  return ({ target }: ChangeEvent<HTMLInputElement>) => {
    if (target.files?.length) onFiles([...target.files]);
    // Lets the user choose the same file again.
    target.value = '';
  };
}

/** Keeps the browser from opening a dropped file, and outer drop zones from taking it. */
function keepDrag(event: DragEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
