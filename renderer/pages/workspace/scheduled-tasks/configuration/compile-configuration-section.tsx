/*
 * Connects the configuration form of one compile task to its loaded record, its context picker and
 * its save. The save hook supplies the record and the identity that the upload and selection hooks
 * also use. Opening the picker enables the directory browser, and confirming an edit turns the
 * form value into an update that is saved against the record it was based on. Until a
 * configuration that the form can show is available, a loading or error view takes its place.
 */
import { useState } from 'react';
import { useCompilationSource } from '../frame/compilation-source-context';
import { useTranslate } from '../frame/text-contexts';
import { errorMessageOf } from '../model/compile-errors';
import { isTeamCompileSkill, isTeamCompileTask } from '../model/compile-task-type';
import type { TaskManagementScope } from '../model/task-management-scope';
import { CompileDetailsStateView } from '../widgets/compile-details-state-view';
import { useCompileConfigSave } from './access/use-compile-config-save';
import { useCompileDirectoryBrowser } from './directories/use-compile-directory-browser';
import { CompileConfigurationForm, type FormHostProps } from './form/compile-configuration-form';
import {
  buildCompileConfigUpdate,
  scheduleUnavailableText,
  toCompileConfigurationValue,
} from './form/compile-configuration-value';
import type { PickerRequest } from './form/picker-editor';
import { CompilePickerSwitch } from './picker/compile-picker-switch';
import {
  policyFileUri,
  readGlobalPolicyFile,
  sourceDirectoryPolicyFor,
} from './policy/source-directory-policy';
import { useCompileSelectionCheck } from './selection/use-compile-selection-check';
import { useSkillUploadAction } from './skill-upload/use-skill-upload-action';

interface CompileConfigurationSectionProps extends FormHostProps {
  scope: TaskManagementScope;
  compileName: string;
  isWritable: boolean;
  /** Asked right before each write. */
  isCurrentWritable?(): boolean;
  /** Pass false unless the data source stores team standards. */
  isTeamStandardsVisible?: boolean;
  getResourceHref?(uri: string): string | undefined;
}

/** Loads the configuration of one compile task, and connects its form and picker to the server. */
export function CompileConfigurationSection(props: CompileConfigurationSectionProps) {
  const { scope, compileName, isWritable, isCurrentWritable, isTeamStandardsVisible = true } = props;
  const { t } = useTranslate();
  const { source } = useCompilationSource();
  const model = useCompileConfigSave({ scope, compileName, canMutate: isWritable, isCurrentWritable });
  const { config, identity, isDisabled } = model;
  // The tree is browsed only while a picker is open. Opening or closing one also clears the query,
  // so a search never carries over to the next picker.
  const [search, setSearch] = useState({ enabled: false, query: '' });
  const tree = useCompileDirectoryBrowser({ scope, enabled: search.enabled, query: search.query });
  const skills = useSkillUploadAction({
    scope,
    ownerKey: identity,
    canMutate: !isDisabled,
    isCurrentWritable,
  });
  const validateSelection = useCompileSelectionCheck(scope, identity);
  const [isEditing, setEditing] = useState(false);
  const latest = config && toCompileConfigurationValue(config);
  const [lastReadable, setLastReadable] = useState(latest);
  // Setting state during render makes React render again at once. The comparison uses `loaded`
  // rather than the value, which is built anew in each render and could make this repeat without
  // end.
  if (latest && latest.loaded !== lastReadable?.loaded) setLastReadable(latest);
  // An open editor stays when somebody else sets a schedule that the form can't show.
  const value = latest ?? (isEditing ? lastReadable : undefined);

  // A failed refresh keeps the last configuration, so the error view appears only if nothing could
  // be loaded. With neither data nor an error, the section counts as loading.
  if (!config) {
    if (model.isLoading || !model.error) return <CompileDetailsStateView status="loading" />;
    const message =
      errorMessageOf(model.error) || t('compile_configuration_load_failed', {}, '编译配置加载失败');
    return <CompileDetailsStateView status="error" message={message} onRetry={model.retry} />;
  }
  // The record was read, but the form can't show its schedule, and no open editor holds an earlier
  // value.
  if (!value) {
    return (
      <CompileDetailsStateView status="error" message={scheduleUnavailableText(t)} onRetry={model.retry} />
    );
  }

  // The two flags differ: the skill alone locks the skill field, while name and skill together
  // decide on team standards, the picker's title and the source policy.
  const hasTeamSkill = isTeamCompileSkill(config.skillUri);
  const isTeamTask = isTeamCompileTask(config.compileName, config.skillUri);
  // A blank owner in the scope falls through to the owner stored in the configuration.
  const owner = scope.taskOwnerUserId?.trim() || config.ownerUserId;
  const policy = sourceDirectoryPolicyFor(scope, owner, readGlobalPolicyFile(source));

  // The request is spread first, so that the title below can replace the one it brings.
  function renderPicker(request: PickerRequest) {
    // Source pickers get two special rules: they keep sources that can't be verified when the
    // policy is disabled, and they leave the selection check to the form.
    const isSources = request.mode === 'sources';
    const teamTitle = t('team_compile_select_source_directories', {}, '选择团队经验的源目录');
    return (
      <CompilePickerSwitch
        {...request}
        title={isTeamTask && isSources ? teamTitle : request.title}
        isTeamTask={isTeamTask}
        tree={tree}
        query={search.query}
        onQueryChange={(query) => setSearch({ ...search, query })}
        sourceDirectoryPolicy={isTeamTask ? policy : undefined}
        sourcePolicyHref={
          policy.kind === 'member' ? props.getResourceHref?.(policyFileUri(policy.userId)) : undefined
        }
        preserveUnverifiedSources={isSources && policy.kind === 'disabled'}
        onUploadSkill={skills.upload}
        skillUploadDirectories={skills.directories}
        // The form checks sources itself, once the user has answered its question.
        validateSelection={isSources ? undefined : validateSelection}
      />
    );
  }

  // `onConfirm` passes `edited.loaded`, the record the edit started from, and not the latest
  // `config`. With the latest as base, a colleague's change in between would go unnoticed and
  // could be overwritten.
  return (
    <CompileConfigurationForm
      value={value}
      identity={identity}
      isDisabled={isDisabled}
      readOnlyFields={hasTeamSkill ? ['skill'] : undefined}
      isTeamTask={hasTeamSkill}
      isTeamStandardsVisible={isTeamStandardsVisible && isTeamTask}
      isInstructionVisible
      isTitleVisible={props.isTitleVisible}
      validateSelection={validateSelection}
      renderContextPicker={renderPicker}
      onConfirm={async (edited, field) =>
        model.save(edited.loaded, buildCompileConfigUpdate(edited, field, t))
      }
      onPickerVisibleChange={(enabled) => setSearch({ enabled, query: '' })}
      onEditingChange={(isOpen) => {
        // Kept here as well as passed on, because `isEditing` decides whether the last readable
        // value may stand in for one that can't be shown.
        setEditing(isOpen);
        props.onEditingChange?.(isOpen);
      }}
      onBusyChange={props.onBusyChange}
      onOpenUri={props.onOpenUri}
    />
  );
}
