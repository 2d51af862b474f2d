/*
 * Shows the current directory on a button and mounts the picker dialog while it is open. The
 * chosen URI belongs to the parent: the dialog hands its result to `confirm`, which passes it up.
 */
import './directory.css';
import { Button } from '@ui-base/controls/primitives/button';
import type { InteractionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import type { FieldControlProps } from '@workspace-ui/components/fields/form-field';
import { ChevronDownIcon, FolderIcon } from '@workspace-ui/icons/interface-icons';
import { useRef } from 'react';
import { usePickerOpen } from '../form/use-picker-open';
import type { DirectoryPickerConfig } from './directory-picker-config';
import { DirectoryPickerDialog } from './directory-picker-dialog';

interface DirectoryTriggerProps {
  picker: DirectoryPickerConfig;
  /**
   * An empty string means nothing is chosen, so the button shows the hint and has no tooltip.
   */
  value: string;
  labels: InteractionTexts;
  control: FieldControlProps;
  disabled: boolean;
  onConfirm(uri: string): void;
}

/** A button that shows the chosen directory and opens the directory picker. */
export function DirectoryTrigger({
  picker,
  value,
  labels,
  control,
  disabled,
  onConfirm,
}: DirectoryTriggerProps) {
  // Handed to the dialog so that it knows which element opened it.
  const triggerRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = usePickerOpen(disabled);

  // The search query is held by the host and outlives the dialog, so it is reset here. Otherwise
  // the tree could open filtered by the previous search.
  const open = () => {
    picker.onQueryChange?.('');
    setOpen(true);
  };
  const confirm = (uri: string) => {
    setOpen(false);
    onConfirm(uri);
  };
  // Mounting the dialog only while it is open makes its tentative selection start from the current
  // `value` each time.
  return (
    <>
      <Button
        {...control}
        ref={triggerRef}
        className="kx-halvet-bot__directory-trigger"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        disabled={disabled}
        onClick={open}
      >
        <FolderIcon width={14} height={14} aria-hidden="true" />
        <span className="kx-halvet-bot__directory-trigger-content" title={value || undefined}>
          {value || labels.directoryPickerHint}
        </span>
        <ChevronDownIcon aria-hidden="true" />
      </Button>
      {isOpen && (
        <DirectoryPickerDialog
          picker={picker}
          value={value}
          labels={labels}
          triggerRef={triggerRef}
          onClose={() => setOpen(false)}
          onConfirm={confirm}
        />
      )}
    </>
  );
}
