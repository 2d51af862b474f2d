import './compile-configuration-form.css';
import { type ReactNode, useEffectEvent, useLayoutEffect } from 'react';
import { useTranslate } from '../../frame/text-contexts';
import { isNotifiedError } from '../../model/compile-errors';
import { CompileScheduleDialog } from '../schedule/compile-schedule-dialog';
import { ConfigurationRows, type RowOptions } from './configuration-rows';
import { PickerEditor, type PickerRequest } from './picker-editor';
import { type FieldEditorOptions, useFieldEditor } from './use-field-editor';

/** The form's options and callbacks for the drawer around it. */
export interface FormHostProps {
  /** False leaves the title as the section's accessible name only. */
  isTitleVisible?: boolean;
  onEditingChange?(isEditing: boolean): void;
  onBusyChange?(isBusy: boolean): void;
  onOpenUri?(uri: string): void;
}

interface CompileConfigurationFormProps
  extends FormHostProps,
    RowOptions,
    Omit<FieldEditorOptions, 'isDisabled' | 'isSaveErrorNotified'> {
  isDisabled?: boolean;
  /** Whether the question about changed sources mentions running the task at once. */
  isImmediateUpdateAvailable?: boolean;
  /** Save errors that pass this test have been shown already. */
  isSaveErrorNotified?(error: unknown): boolean;
  renderContextPicker?(request: PickerRequest): ReactNode;
  onPickerVisibleChange?(isVisible: boolean): void;
}

/** Shows a configuration. Each field has its own editor, which saves at once. */
export function CompileConfigurationForm(props: CompileConfigurationFormProps) {
  const { value, identity, validateSelection, renderContextPicker, onConfirm } = props;
  const { isDisabled = false, isTitleVisible = true, isSaveErrorNotified = isNotifiedError } = props;
  const { t } = useTranslate();
  const controls = useFieldEditor({
    value,
    identity,
    isDisabled,
    validateSelection,
    isSaveErrorNotified,
    onConfirm,
  });
  const { editor } = controls;
  const pickerField =
    editor?.field === 'instruction' || editor?.field === 'schedule' ? undefined : editor?.field;
  useReportedFlag(pickerField !== undefined, props.onPickerVisibleChange);
  useReportedFlag(editor !== undefined, props.onEditingChange);
  useReportedFlag(editor?.isSaving === true, props.onBusyChange);
  const title = t('task_configuration', {}, '任务配置');

  return (
    <section className="kx-compile-form" aria-label={title} data-team={props.isTeamTask || undefined}>
      {isTitleVisible && <h3>{title}</h3>}
      <ConfigurationRows value={value} controls={controls} options={props} />
      {editor && pickerField && renderContextPicker && (
        <PickerEditor
          key={editor.generation}
          field={pickerField}
          editor={editor}
          controls={controls}
          isImmediateUpdateAvailable={props.isImmediateUpdateAvailable ?? true}
          renderContextPicker={renderContextPicker}
          onOpenUri={props.onOpenUri}
        />
      )}
      {editor?.field === 'schedule' && (
        <CompileScheduleDialog
          value={editor.value.schedule}
          error={editor.error}
          isDisabled={isDisabled}
          isSaving={editor.isSaving}
          onChange={(schedule) => controls.update({ value: { ...editor.value, schedule }, error: '' })}
          onConfirm={() => controls.save(editor.value)}
          onCancel={controls.cancel}
        />
      )}
    </section>
  );
}

/** Reports when a flag is set, and when it is cleared or the component unmounts. */
function useReportedFlag(isSet: boolean, onChange: ((isSet: boolean) => void) | undefined): void {
  const report = useEffectEvent((value: boolean) => onChange?.(value));
  // Before the paint, so that the picker never shows a frame of a tree that isn't loading yet.
  useLayoutEffect(() => {
    if (!isSet) return;
    report(true);
    return () => report(false);
  }, [isSet]);
}
