/*
 * Lays out the rows of a compile configuration and decides for each whether it can be edited and
 * what it says when it has no value. The rows share one field editor, so an editor that is open
 * for one field also changes the others, for instance by turning off their tooltips. Sources,
 * skill, team standards and schedule open the editor through a button, the instruction is edited
 * in its own row, and the target can't be edited here.
 */
import { useTranslate } from '../../frame/text-contexts';
import { scheduleValueLabel } from '../../model/schedule-label';
import { pathsOf } from '../selection/compile-picker-node';
import {
  type CompileConfigurationValue,
  type EditableField,
  sourcesRequiredText,
} from './compile-configuration-value';
import { ValueRow } from './configuration-row';
import { InstructionRow } from './instruction-row';
import type { FieldEditor } from './use-field-editor';

/** Which rows the form shows, and how. */
export interface RowOptions {
  /** Fields that are shown without an editor. */
  readOnlyFields?: readonly EditableField[];
  /** Describes each row under its label. */
  isTeamTask?: boolean;
  /**
   * Unless this is true the row is left out, even if the value holds team standards.
   */
  isTeamStandardsVisible?: boolean;
  isInstructionVisible?: boolean;
  /** False replaces the target with a note that the user may not see it. */
  isTargetVisible?: boolean;
}

interface ConfigurationRowsProps {
  value: CompileConfigurationValue;
  controls: FieldEditor;
  options: RowOptions;
}

export function ConfigurationRows({ value, controls, options }: ConfigurationRowsProps) {
  // The empty default leaves each row that has an editor editable.
  const { readOnlyFields = [], isTeamTask, isTeamStandardsVisible, isInstructionVisible } = options;
  // The target is hidden only by an explicit false. The flags above work the other way round: left
  // out, they count as false.
  const { isTargetVisible = true } = options;
  const { t } = useTranslate();
  const { editor, isLocked, open } = controls;
  // An undefined description makes the row leave out the small text. The team standards row
  // doesn't use this and is described for other tasks too.
  const forTeams = (description: string) => (isTeamTask ? description : undefined);
  // Props for the rows with a button. `open` replaces the current editor without asking, so an
  // open instruction disables these buttons, or its unsaved text would be lost. A read-only field
  // gets no `onEdit`, which turns its row into a static box. The button is passed to `open` so
  // that it can get the focus back later.
  const editing = (field: EditableField) => ({
    hasTooltip: !editor,
    disabled: isLocked || editor?.field === 'instruction',
    onEdit: readOnlyFields.includes(field) ? undefined : (button: HTMLElement) => open(field, button),
  });
  // A hidden target must not reach the row at all, as the tooltip would list its path too. With
  // `toUri` set and `isTargetVisible` false, `paths` is empty and the note is shown; with an empty
  // `toUri` and a visible target, the row shows "-".
  const showsTarget = isTargetVisible && value.toUri !== '';

  return (
    <>
      <ValueRow
        label={t('compile_configuration_sources', {}, '源目录')}
        description={forTeams(
          t('team_compile_configuration_sources_description', {}, '生成团队经验时采取成员的目录范围'),
        )}
        paths={pathsOf(value.sources)}
        text={sourcesRequiredText(t)}
        isPlaceholder
        {...editing('sources')}
      />
      <ValueRow
        label={t('target_directory', {}, '目标目录')}
        description={forTeams(
          t('team_compile_configuration_target_description', {}, '生成团队经验存储的目录位置'),
        )}
        paths={showsTarget ? [value.toUri] : []}
        text={isTargetVisible ? '-' : t('no_permission_to_view', {}, '无权限查看')}
        hasTooltip={showsTarget && !editor}
      />
      <ValueRow
        label={t('compile_configuration_skill', {}, '编译 Skill')}
        description={forTeams(
          t('team_compile_configuration_skill_description', {}, '编译数据生成团队经验的技能'),
        )}
        paths={value.skill ? [value.skill.canonicalPath] : []}
        text={t('halvetbot_compile_skill_placeholder', {}, '请选择 Skill')}
        isPlaceholder
        {...editing('skill')}
      />
      {isTeamStandardsVisible && (
        <ValueRow
          label={t('compile_team_standards', {}, '团队标准')}
          description={t(
            'compile_team_standards_description',
            {},
            '编译时将所选目录和文档复制到团队经验的「团队标准」目录。',
          )}
          paths={pathsOf(value.teamStandards ?? [])}
          text={t('compile_team_standards_select', {}, '选择团队标准')}
          isPlaceholder
          {...editing('teamStandards')}
        />
      )}
      {isInstructionVisible && (
        <InstructionRow
          value={value}
          controls={controls}
          isReadOnly={readOnlyFields.includes('instruction')}
        />
      )}
      <ValueRow
        label={t('compile_configuration_schedule', {}, '更新时间')}
        description={forTeams(t('team_compile_configuration_schedule_description', {}, '任务自动更新的时间'))}
        text={scheduleValueLabel(value.schedule, t)}
        {...editing('schedule')}
      />
    </>
  );
}
