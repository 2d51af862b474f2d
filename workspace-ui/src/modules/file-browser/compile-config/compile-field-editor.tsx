import { withLocalFeedback } from '@workspace-ui/client/scoped/failure-reporting';
import { useWorkflowAction } from '@workspace-ui/components/workflow/use-workflow-action';
import { WorkflowErrorNotice } from '@workspace-ui/components/workflow/workflow-views';
import { useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import type { WorkflowBodyProps } from '../actions/workflow-body-props';
import { type CompileConfig, type CompileField, updateCompileConfig } from './compile-config';
import { CompileFieldForm } from './compile-field-form';
import type { CompileHostHooks } from './compile-host-hooks';
import { CompileTreePicker } from './compile-tree-picker';

interface CompileFieldEditorProps extends Pick<WorkflowBodyProps, 'uri' | 'text' | 'requestOptions'> {
  initial: CompileConfig;
  field: CompileField;
  hooks?: CompileHostHooks;
  onCancel(): void;
  onSaved(config: CompileConfig): void;
}

/** Edits one field, and saves it as part of the whole configuration. */
export function CompileFieldEditor(props: CompileFieldEditorProps) {
  const { uri, text, requestOptions, initial, field, hooks, onCancel, onSaved } = props;
  const action = useWorkflowAction(uri, requestOptions);
  const [showToast, toasts, closeToasts] = useMessageNotices();

  const save = (changes: Partial<CompileConfig>) => {
    const config = { ...initial, ...changes };
    if (!config.from.length || !config.skill.trim()) {
      showToast('warning', {
        id: 'compile-validation',
        content: config.from.length ? text.skillRequired : text.sourcesRequired,
      });
      return;
    }
    closeToasts();
    void action.run((client, options) => updateCompileConfig(withLocalFeedback(client), options, config), {
      analyticsName: 'file_browser_compile_config_save',
      onSuccess: () => onSaved(config),
    });
  };
  const saveSources = (from: string[], skill = '') => save({ from, skill: initial.skill || skill });
  const saveSkill = ([skill = '']: string[]) => save({ skill: skill.replace(/\/SKILL\.md$/, '') });

  const notice = <WorkflowErrorNotice error={action.error} title={text.failureTitle(text.save)} />;
  const editor = { saving: action.pending, onChange: action.reset, onCancel };
  const picker = { ...editor, text, notice, requestOptions };
  const renderEditor = () => {
    if (field === 'skill')
      return (
        <CompileTreePicker
          {...picker}
          field="skill"
          initial={initial.skill ? [initial.skill] : []}
          onConfirm={saveSkill}
        />
      );
    if (field !== 'from')
      return (
        <CompileFieldForm
          {...editor}
          text={text}
          notice={notice}
          field={field}
          initial={initial}
          onSubmit={save}
        />
      );
    const hostPicker = hooks?.renderCompileSourcePicker?.({
      ...editor,
      compileName: initial.compile_name,
      ownerUserId: initial.owner_user_id,
      skillUri: initial.skill,
      sources: initial.from,
      error: notice,
      onConfirm: saveSources,
    });
    return (
      hostPicker ?? (
        <CompileTreePicker {...picker} field="from" initial={initial.from} onConfirm={saveSources} />
      )
    );
  };
  return (
    <>
      {toasts}
      {renderEditor()}
    </>
  );
}
