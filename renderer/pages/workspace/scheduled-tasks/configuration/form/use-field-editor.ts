import { endNoticeOf, useEndNotice } from '@workspace-ui/notices/use-end-notice';
import { writeFailureText } from '@workspace-ui/notices/write-failure';
import { useEffect, useRef, useState } from 'react';
import { useTranslate } from '../../frame/text-contexts';
import { errorMessageOf } from '../../model/compile-errors';
import { useLifetime } from '../access/use-lifetime';
import type { CanConfirm } from '../picker/compile-picker-props';
import type { ValidateSelection } from '../selection/use-compile-selection-check';
import type { CompileConfigurationValue, EditableField } from './compile-configuration-value';

/** The editor of one field, from its opening to its closing. */
export interface OpenEditor {
  /** Distinguishes this opening from the next, so that a late result changes nothing. */
  generation: number;
  identity: string;
  field: EditableField;
  value: CompileConfigurationValue;
  error: string;
  /** The question about changed sources is shown. */
  isAsking: boolean;
  isSaving: boolean;
}

export interface FieldEditorOptions {
  value: CompileConfigurationValue;
  /** Identifies the configuration. Another one closes the open editor, but new values don't. */
  identity: string;
  isDisabled: boolean;
  validateSelection?: ValidateSelection;
  isSaveErrorNotified(error: unknown): boolean;
  /** Saves one field. Without it, the form is locked. */
  onConfirm?(value: CompileConfigurationValue, field: EditableField): Promise<unknown>;
}

/** The control that gets the focus back when its editor closes. */
type Opener = { focus(): void } | null;

export type FieldEditor = ReturnType<typeof useFieldEditor>;

/** Edits and saves one field of a configuration at a time. A save goes on when its editor is closed. */
export function useFieldEditor(options: FieldEditorOptions) {
  const { value: shown, identity, isDisabled, validateSelection, isSaveErrorNotified, onConfirm } = options;
  const { t } = useTranslate();
  const [editor, setEditor] = useState<OpenEditor>();
  if (editor && editor.identity !== identity) setEditor(undefined);
  const lifetime = useLifetime(String(editor?.generation));
  const tellEnd = useEndNotice();
  const generations = useRef(0);
  /** Set before the state can follow, so that a double click saves once. */
  const savingGeneration = useRef<number>(undefined);
  const opener = useRef<Opener>(null);
  const isLocked = isDisabled || !onConfirm || editor?.isSaving === true;
  const isOpen = editor !== undefined;

  // The opener is disabled during a save, so it can take the focus only afterwards.
  useEffect(() => {
    if (isOpen || isLocked) return;
    opener.current?.focus();
    opener.current = null;
  }, [isOpen, isLocked]);

  const replace = (next: (current: OpenEditor) => OpenEditor | undefined) =>
    setEditor((current) => (current && current.generation === editor?.generation ? next(current) : current));
  const update = (changes: Partial<OpenEditor>) => replace((current) => ({ ...current, ...changes }));
  const close = () => replace(() => undefined);
  const isSaveRunning = () => savingGeneration.current === editor?.generation;

  function open(field: EditableField, element: Opener, value = shown): void {
    if (isLocked) return;
    opener.current = element;
    generations.current += 1;
    setEditor({
      generation: generations.current,
      identity,
      field,
      value,
      error: '',
      isAsking: false,
      isSaving: false,
    });
  }

  async function save(value: CompileConfigurationValue, canConfirm?: CanConfirm): Promise<void> {
    if (!editor || isDisabled || !onConfirm || isSaveRunning()) return;
    const { field, generation } = editor;
    const signal = lifetime();
    savingGeneration.current = generation;
    update({ value, error: '', isSaving: true });
    try {
      const checksSources = field === 'sources' && validateSelection;
      const sources = checksSources
        ? await validateSelection('sources', value.sources, { signal })
        : value.sources;
      if (signal.aborted || canConfirm?.(sources) === false) return;
      const notice = endNoticeOf(`${t('save', {}, '保存')} ${value.loaded.compileName}`);
      await tellEnd(onConfirm({ ...value, sources }, field), () => !signal.aborted, notice);
      close();
    } catch (error) {
      const failed = t('compile_configuration_failed', {}, '确认配置失败，请重试');
      const message = writeFailureText(error, errorMessageOf(error), failed);
      update({ isAsking: false, error: isSaveErrorNotified(error) ? '' : message });
    } finally {
      if (savingGeneration.current === generation) savingGeneration.current = undefined;
      update({ isSaving: false });
    }
  }

  return {
    editor,
    isLocked,
    open,
    update,
    save,
    close,
    cancel() {
      if (!editor?.isAsking) close();
    },
  };
}
