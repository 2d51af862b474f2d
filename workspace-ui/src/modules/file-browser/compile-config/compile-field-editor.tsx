/*
 * Shows the editor for one field of a compile configuration and saves the result. The field
 * chooses between a tree picker, a form and a source picker that the host may supply, and all of
 * them end in the same save function. That function lays the changes over the configuration the
 * editor opened with, validates the whole and runs the write as a workflow action. What the server
 * holds afterwards goes to the parent even on a conflict, whereas `onSaved` is tied to success.
 */
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { withLocalFeedback } from '@workspace-ui/client/scoped/failure-reporting';
import { saveChanges } from '@workspace-ui/compile/save-changes';
import { skillDirectoryUri } from '@workspace-ui/compile/uri-rules';
import { useWorkflowAction } from '@workspace-ui/components/workflow/use-workflow-action';
import { WorkflowErrorNotice } from '@workspace-ui/components/workflow/workflow-views';
import type { RequestLoader } from '@workspace-ui/context/use-request-state';
import { useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import { updateCompileConfig } from '@workspace-ui/server/compile-configurations';
import type { CompileConfigRecord } from '@workspace-ui/server/compile-records';
import type { WorkflowBodyProps } from '../model/workflow-body-props';
import { CompileFieldForm } from './compile-field-form';
import type { CompileHostHooks } from './compile-host-hooks';
import { CompileTreePicker } from './compile-tree-picker';

export type CompileField = 'sources' | 'skillUri' | 'instruction' | 'schedule';

interface CompileFieldEditorProps extends Pick<WorkflowBodyProps, 'uri' | 'text' | 'requestOptions'> {
  /** The configuration as it was when the editor opened. */
  initial: CompileConfigRecord;
  field: CompileField;
  hooks?: CompileHostHooks;
  load: RequestLoader<CompileConfigRecord>;
  onCancel(): void;
  onSaved(): void;
  /** Receives what the server has after an attempt to save, also when the editor was closed meanwhile. */
  onStored(config: CompileConfigRecord): void;
}

/** Edits and saves one field. */
export function CompileFieldEditor(props: CompileFieldEditorProps) {
  const { uri, text, requestOptions, initial, field, hooks, load, onCancel, onSaved, onStored } = props;
  const action = useWorkflowAction(uri, requestOptions);
  const [showToast, toasts, closeToasts] = useMessageNotices();

  const save = (changes: Partial<CompileConfigRecord>) => {
    // Untouched fields come from `initial`, so the check below covers the whole configuration.
    // Saving just an instruction is refused too when the configuration has no sources.
    const config = { ...initial, ...changes };
    if (!config.sources.length || !config.skillUri.trim()) {
      showToast('warning', {
        id: 'compile-validation',
        content: config.sources.length ? text.skillRequired : text.sourcesRequired,
      });
      return;
    }
    // A warning from an earlier, refused attempt would otherwise stay on screen during this save.
    closeToasts();
    void action.run((client, options) => write(withLocalFeedback(client), options, config), {
      analyticsName: 'file_browser_compile_config_save',
      endNotice: { action: text.save, done: text.saved, failed: text.failureTitle(text.save) },
      onSuccess: onSaved,
    });
  };
  const write = async (client: KxClient, options: RequestOptions, wanted: CompileConfigRecord) => {
    const { ok, config } = await saveChanges({
      loaded: initial,
      wanted,
      read: () => load(client, options),
      write: (input) => updateCompileConfig(client, input, options),
    });
    // This has to come before the throw, so that the parent learns the server's configuration on a
    // conflict as well. The throw then makes the action fail, which keeps the editor open with its
    // notice.
    onStored(config);
    // Somebody else has changed the same field.
    if (!ok) throw new Error(text.configurationChanged);
  };
  // A skill that is already configured wins over the one the picker passes. If neither exists, the
  // skill stays '' and `save` answers with the warning that a skill is required.
  const saveSources = (sources: string[], skillUri = '') =>
    save({ sources, skillUri: initial.skillUri || skillUri });
  // Only the first URI counts. The tree lets the user pick a skill file as well as a directory, so
  // the URI is converted before it is saved.
  const saveSkill = ([uri = '']: string[]) => save({ skillUri: skillDirectoryUri(uri) });

  const notice = <WorkflowErrorNotice error={action.error} title={text.failureTitle(text.save)} />;
  // The editors share these props. Passing `action.reset` as `onChange` makes the next edit after
  // a failed save clear its error.
  const editor = { saving: action.pending, onChange: action.reset, onCancel };
  const picker = { ...editor, text, notice, requestOptions };
  const renderEditor = () => {
    if (field === 'skillUri') {
      return (
        <CompileTreePicker
          {...picker}
          field="skill"
          initial={initial.skillUri ? [initial.skillUri] : []}
          onConfirm={saveSkill}
        />
      );
    }
    if (field !== 'sources') {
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
    }
    // The host is asked for the sources only, never for the other fields. Null or undefined brings
    // up the built-in picker below; `false` would count as the host's own view and render nothing.
    const hostPicker = hooks?.renderCompileSourcePicker?.({
      ...editor,
      compileName: initial.compileName || undefined,
      ownerUserId: initial.ownerUserId,
      skillUri: initial.skillUri,
      sources: initial.sources,
      error: notice,
      onConfirm: saveSources,
    });
    return (
      hostPicker ?? (
        <CompileTreePicker {...picker} field="from" initial={initial.sources} onConfirm={saveSources} />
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
