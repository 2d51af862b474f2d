import { CloseIcon, FolderIcon } from '@renderer/components/icons/line-icons';
import { isComposing } from '@ui-base/controls/is-composing';
import { Button, Input } from 'antd';
import { type KeyboardEvent, useId } from 'react';
import { useFilledField } from '../import-frame';
import type { CreateDraft, DirectoryTreeLabels } from './directory-tree-props';

interface DirectoryTreeCreateRowProps {
  draft: CreateDraft;
  parentName: string;
  labels: DirectoryTreeLabels;
  onChange(name: string): void;
  onCancel(): void;
  onConfirm(): void;
}

/** The name field of a new child directory. Enter creates it and Escape cancels. */
export function DirectoryTreeCreateRow({
  draft,
  parentName,
  labels,
  onChange,
  onCancel,
  onConfirm,
}: DirectoryTreeCreateRowProps) {
  const messageId = useId();
  const { value, errorMessage, isLoading } = draft;
  useFilledField(value !== '');

  function handleKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    // Escape must not reach the modal, which would close.
    event.stopPropagation();
    if (isLoading || isComposing(event.nativeEvent)) return;
    event.preventDefault();
    if (event.key === 'Enter') onConfirm();
    else onCancel();
  }

  return (
    // No dialog counts as filled for a name that was created or cancelled.
    <div className="kx-directory-tree__create" onInput={(event) => event.stopPropagation()}>
      <FolderIcon size={16} />
      {/* Read-only rather than disabled, so the field still has the focus after a refusal. */}
      <Input
        autoFocus
        size="small"
        value={value}
        placeholder={labels.namePlaceholder}
        readOnly={isLoading}
        status={errorMessage ? 'error' : undefined}
        aria-label={labels.namePlaceholder}
        aria-invalid={Boolean(errorMessage)}
        aria-describedby={errorMessage && messageId}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={handleKeyDown}
      />
      <Button
        type="text"
        size="small"
        aria-label={labels.cancel}
        icon={<CloseIcon size={14} />}
        loading={isLoading}
        disabled={isLoading}
        onClick={onCancel}
      />
      <p id={messageId} className="kx-import__hint" data-failed={errorMessage && true}>
        {errorMessage ?? parentName}
      </p>
    </div>
  );
}
