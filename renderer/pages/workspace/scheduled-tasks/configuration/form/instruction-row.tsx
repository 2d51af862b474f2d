/*
 * Edits the instruction text inside the form's row, without a dialog. Until the first change the
 * text area shows the configuration's value. That change opens the shared editor with an edited
 * copy, later changes update the copy, and a footer for saving and cancelling stays for as long as
 * the editor is open. Closing the editor brings the configuration's value back into view.
 */
import { useCloseQuestion } from '@ui-base/state/use-close-question';
import { Button, type GetRef, Input } from 'antd';
import { type ChangeEvent, useRef } from 'react';
import { useTranslate } from '../../frame/text-contexts';
import type { CompileConfigurationValue } from './compile-configuration-value';
import { ConfigurationRow } from './configuration-row';
import type { FieldEditor } from './use-field-editor';

interface InstructionRowProps {
  value: CompileConfigurationValue;
  controls: FieldEditor;
  isReadOnly: boolean;
}

/** The instruction is edited in place: the first keystroke opens its editor. */
export function InstructionRow({ value, controls, isReadOnly }: InstructionRowProps) {
  const { t } = useTranslate();
  const { isLocked, open, update, save, cancel } = controls;
  // Handed to `open` as the element that gets the focus back after the editor has closed.
  const textArea = useRef<GetRef<typeof Input.TextArea>>(null);
  // Undefined while another field is being edited. `controls.editor !== editor` is then true and
  // disables the text area. With no editor open both sides are undefined, so typing stays
  // possible.
  const editor = controls.editor?.field === 'instruction' ? controls.editor : undefined;
  useCloseQuestion(editor !== undefined);

  function type({ target }: ChangeEvent<HTMLTextAreaElement>): void {
    // The spread keeps the other fields, because a save passes on the whole configuration and not
    // just the instruction.
    const edited = { ...(editor?.value ?? value), instruction: target.value };
    // The first change has to go through `open`, since `update` does nothing without an open
    // editor. Later changes also clear the error of a failed save.
    if (editor) update({ value: edited, error: '' });
    else open('instruction', textArea.current, edited);
  }

  // A running save sets `isLocked` too, but the save button then spins instead of being disabled,
  // and the other button closes the editor while the save goes on.
  return (
    <ConfigurationRow label={t('compile_configuration_instruction', {}, '补充指令')}>
      {(labelId) => (
        <div className="kx-compile-form__instruction">
          <Input.TextArea
            ref={textArea}
            name="instruction"
            aria-labelledby={labelId}
            placeholder="-"
            autoSize={{ minRows: 1, maxRows: 8 }}
            readOnly={isReadOnly}
            disabled={isLocked || controls.editor !== editor}
            value={(editor?.value ?? value).instruction ?? ''}
            onChange={type}
          />
          {editor && (
            <footer>
              {editor.error && <p role="alert">{editor.error}</p>}
              <Button type="text" size="small" onClick={cancel}>
                {editor.isSaving ? t('close', {}, '关闭') : t('cancel', {}, '取消')}
              </Button>
              <Button
                type="primary"
                size="small"
                loading={editor.isSaving}
                disabled={isLocked && !editor.isSaving}
                onClick={() => save(editor.value)}
              >
                {t('save', {}, '保存')}
              </Button>
            </footer>
          )}
        </div>
      )}
    </ConfigurationRow>
  );
}
