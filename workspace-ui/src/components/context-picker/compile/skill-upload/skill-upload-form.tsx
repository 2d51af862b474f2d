import '../../context-picker.css';
import './skill-upload-form.css';
import { Button } from '@ui-base/controls/primitives/button';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { Select } from '@workspace-ui/components/select/select';
import { SelectOption } from '@workspace-ui/components/select/select-option';
import { ArrowRightIcon, FolderIcon } from '@workspace-ui/icons/interface-icons';
import { feedbackLabels } from '@workspace-ui/notices/requests/feedback-labels';
import { type ReactNode, useId, useLayoutEffect, useRef, useState } from 'react';

interface SkillUploadFormProps {
  texts: {
    title: string;
    back: string;
    file: string;
    directory: string;
    /** Shown when there is no directory to choose. */
    defaultDirectory?: string;
    cancel: string;
    confirm: string;
  };
  /** Where the skill may be saved. Without any, the upload uses its default. */
  directories: readonly string[];
  hasFile: boolean;
  busy: boolean;
  disabled?: boolean;
  error?: ReactNode;
  /** The file chooser, or the chosen file. */
  children: ReactNode;
  onSubmit(directory: string): void;
  onCancel(): void;
}

/** The form that adds a skill, for every picker that offers it. The caller reads the files and uploads them. */
export function SkillUploadForm(props: SkillUploadFormProps) {
  const { texts, directories, hasFile, busy, disabled = false, error, children, onSubmit, onCancel } = props;
  const id = useId();
  const [chosen, setChosen] = useState('');
  const directory = directories.includes(chosen) ? chosen : (directories[0] ?? '');
  const isLocked = disabled || busy;

  // The chosen file replaces the drop zone, which had the focus.
  const confirmRef = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    if (hasFile) confirmRef.current?.focus();
  }, [hasFile]);

  return (
    <form
      noValidate
      className="kx-halvet-bot__compile-skill-upload-form"
      aria-busy={busy}
      onSubmit={(event) => {
        event.preventDefault();
        // React would pass the event through the portal to the card that opened the picker.
        event.stopPropagation();
        onSubmit(directory);
      }}
    >
      <div className="kx-halvet-bot__compile-skill-upload-header">
        <Button variant="text" size="small" aria-label={texts.back} onClick={onCancel}>
          <ArrowRightIcon aria-hidden="true" />
        </Button>
        <h2 className="kx-context-picker__title">{texts.title}</h2>
      </div>
      <FormField id={`${id}-file`} label={texts.file} error={error} group>
        {() => children}
      </FormField>
      <FormField id={`${id}-directory`} label={texts.directory}>
        {(control) => (
          <Select
            {...control}
            disabled={isLocked || directories.length === 0}
            placeholder={texts.defaultDirectory}
            value={directory ? [directory] : []}
            onChange={([uri = '']) => setChosen(uri)}
          >
            {directories.map((uri) => (
              <SelectOption key={uri} value={uri}>
                <span className="kx-halvet-bot__compile-skill-directory">
                  <FolderIcon width={14} height={14} aria-hidden="true" />
                  {uri}
                </span>
              </SelectOption>
            ))}
          </Select>
        )}
      </FormField>
      <footer className="kx-halvet-bot__compile-skill-upload-footer">
        <Button variant="text" onClick={onCancel}>
          {busy ? feedbackLabels().close : texts.cancel}
        </Button>
        <Button
          ref={confirmRef}
          type="submit"
          variant="primary"
          loading={busy}
          disabled={disabled || !hasFile}
        >
          {texts.confirm}
        </Button>
      </footer>
    </form>
  );
}
