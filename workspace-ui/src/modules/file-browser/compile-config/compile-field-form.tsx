/*
 * Renders a dialog whose form edits either the instruction or the schedule. Both drafts are local
 * state seeded once from `initial`, so a later change of that prop doesn't reach an open form.
 * Submitting hands over the changes of the edited field alone; the parent does the saving and
 * returns its progress and failure through `saving` and `notice`.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { useCloseQuestion } from '@ui-base/state/use-close-question';
import { writeSchedule } from '@workspace-ui/compile/schedule';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { TextArea } from '@workspace-ui/components/fields/text-area';
import type { CompileConfigRecord } from '@workspace-ui/server/compile-records';
import { type FormEvent, type ReactNode, useState } from 'react';
import type { WorkflowTexts } from '../texts/workflow-texts';
import { CompileScheduleFields } from './compile-schedule-fields';
import { shownSchedule } from './schedule-text';

interface CompileFieldFormProps {
  field: 'instruction' | 'schedule';
  initial: CompileConfigRecord;
  text: WorkflowTexts;
  saving: boolean;
  /** The failure of the last save. */
  notice: ReactNode;
  onChange(): void;
  onCancel(): void;
  onSubmit(changes: Partial<CompileConfigRecord>): void;
}

/** The dialog that edits the instruction or the schedule. */
export function CompileFieldForm(props: CompileFieldFormProps) {
  const { field, initial, text, saving, notice, onChange, onCancel, onSubmit } = props;
  const [instruction, setInstruction] = useState(initial.instruction ?? '');
  // Undefined when the stored schedule can't be shown, and it stays so until the user chooses
  // something.
  const [schedule, setSchedule] = useState(() => shownSchedule(initial));
  const isInstruction = field === 'instruction';
  // Follows the instruction only. In the schedule form it stays false, so the dialog can be closed
  // at any time.
  const hasTyped = instruction !== (initial.instruction ?? '');
  useCloseQuestion(hasTyped);
  const title = isInstruction ? text.instruction : text.editSchedule;

  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load a new page.
    event.preventDefault();
    // A blank instruction is stored as null: '  ' is trimmed to '' and then replaced.
    if (isInstruction) onSubmit({ instruction: instruction.trim() || null });
    else onSubmit(schedule ? writeSchedule(schedule, initial) : {});
  };
  return (
    // Neither a stray click beside the dialog nor Escape may discard what was typed.
    <Dialog
      open
      title={title}
      className="kx-file-browser-workflow kx-compile-config"
      maskClosable={false}
      onClose={hasTyped && !saving ? undefined : onCancel}
    >
      <h2>{title}</h2>
      <form className="kx-compile-config__form" onSubmit={submit}>
        {isInstruction ? (
          <TextArea
            rows={4}
            aria-label={title}
            readOnly={saving}
            value={instruction}
            onChange={(event) => {
              setInstruction(event.target.value);
              // Tells the parent about the edit, so that it can drop the failure of the last save.
              onChange();
            }}
          />
        ) : (
          <CompileScheduleFields
            value={schedule}
            text={text}
            disabled={saving}
            onChange={(draft) => {
              setSchedule(draft);
              onChange();
            }}
          />
        )}
        {notice}
        <div className="kx-file-browser-workflow__actions">
          <Button variant="text" onClick={onCancel}>
            {saving ? text.close : text.cancel}
          </Button>
          <Button type="submit" variant="primary" loading={saving}>
            {text.save}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
