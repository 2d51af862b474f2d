/*
 * Turns the picker that the host renders into an editor for three of the form's fields. A
 * confirmed choice is normalized and then takes one of two ways: a skill or team standards are
 * saved at once, while changed sources are first stored in the editor and saved from a question
 * around the confirm button. Errors go into the shared editor, from where they reach the picker.
 */
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import type { ReactNode } from 'react';
import { useTranslate } from '../../frame/text-contexts';
import type { CompilePickerProps, ConfirmState } from '../picker/compile-picker-props';
import { normalizeSelection } from '../selection/selection-rules';
import { skillRequiredText, sourcesRequiredText } from './compile-configuration-value';
import { CompileConfirmModal } from './compile-confirm-modal';
import type { FieldEditor, OpenEditor } from './use-field-editor';

type PickerField = 'sources' | 'skill' | 'teamStandards';

/** The form's request to the picker. The form's host adds the tree. */
export type PickerRequest = Omit<CompilePickerProps, 'tree' | 'query' | 'onQueryChange'>;

interface PickerEditorProps {
  field: PickerField;
  editor: OpenEditor;
  controls: FieldEditor;
  isImmediateUpdateAvailable: boolean;
  renderContextPicker(request: PickerRequest): ReactNode;
  onOpenUri?(uri: string): void;
}

/** Edits a field in the picker. Changed sources are saved only after a question. */
export function PickerEditor(props: PickerEditorProps) {
  const { field, editor, controls, isImmediateUpdateAvailable, renderContextPicker, onOpenUri } = props;
  const { t } = useTranslate();
  const { value, error, isAsking, isSaving } = editor;
  const { isLocked, update, save, close, cancel } = controls;

  async function confirm(picked: CompilePickerNode[], unchanged?: boolean): Promise<void> {
    const items = normalizeSelection(field, picked);
    // Comes before the check for an empty choice, so team standards can be cleared, unlike sources
    // and the skill.
    if (field === 'teamStandards') return save({ ...value, teamStandards: items });
    if (items.length === 0)
      return update({ error: field === 'skill' ? skillRequiredText(t) : sourcesRequiredText(t) });
    // The field holds a single skill, so just the first item counts.
    if (field === 'skill') return save({ ...value, skill: items[0] });
    // Unchanged sources need neither a question nor a save. Changed ones must be put into the
    // editor's value, because the question's confirm button saves `value` from there.
    if (unchanged) close();
    else update({ value: { ...value, sources: items }, error: '', isAsking: true });
  }

  // `save` runs `canConfirm` on the sources after their check, and a false result ends it before
  // the host's callback is called. Cancelling during a save closes the whole editor; before that
  // it just takes the question away and leads back to the picker.
  const withQuestion = (button: ReactNode, { blocked, canConfirm }: ConfirmState) => (
    <CompileConfirmModal
      isOpen={isAsking}
      isSaving={isSaving}
      isConfirmDisabled={isLocked || blocked}
      isImmediateUpdateAvailable={isImmediateUpdateAvailable}
      onConfirm={() => save(value, canConfirm)}
      onCancel={() => (isSaving ? close() : update({ isAsking: false, error: '' }))}
    >
      {button}
    </CompileConfirmModal>
  );

  // `flat` gives the picker a list for each field: one skill becomes a list of one, a missing
  // value an empty list, and a list of sources stays as it is. The error is held back while the
  // question is shown. A failed save sets `isAsking` to false, so its error then appears in the
  // picker.
  return renderContextPicker({
    mode: field,
    value: [value[field] ?? []].flat(),
    title: field === 'teamStandards' ? t('compile_team_standards_select', {}, '选择团队标准') : undefined,
    disabled: isLocked || isAsking,
    cancelDisabled: isAsking,
    error: isAsking ? undefined : error,
    renderConfirmButton: field === 'sources' ? withQuestion : undefined,
    onSelectionChange: () => update({ error: '' }),
    onConfirm: confirm,
    onCancel: cancel,
    onOpenUri,
  });
}
