/*
 * Translates between the stored configuration and the value that the form edits, and checks an
 * edit before it is sent. An update doesn't start from the edited value but reads the loaded
 * record anew and takes over just the one field being saved. Changes to other fields therefore
 * can't slip in. Whatever is invalid is thrown as an error whose message can be shown to the user.
 */
import {
  isValidSchedule,
  readSchedule,
  type ScheduleDraft,
  writeSchedule,
} from '@workspace-ui/compile/schedule';
import type {
  CompileConfigRecord,
  CompileConfigUpdateInput,
  CompilePickerNode,
} from '@workspace-ui/server/compile-records';
import { TEAM_COMPILE_NAME, TEAM_COMPILE_SKILL_URI } from '../../model/compile-task-type';
import type { Translate } from '../../model/translate';
import { pathSelection, pathsOf } from '../selection/compile-picker-node';
import { isAcceptableSelection, normalizeSelection } from '../selection/selection-rules';

/** A configuration as the form shows and edits it. */
export interface CompileConfigurationValue {
  /** The configuration as it was read. An editor keeps that of its opening. */
  loaded: CompileConfigRecord;
  sources: CompilePickerNode[];
  /**
   * Absent when the stored URI is blank.
   */
  skill?: CompilePickerNode;
  /**
   * Absent when the record has none, which is not the same as an empty list.
   */
  teamStandards?: CompilePickerNode[];
  toUri: string;
  instruction: string | null;
  schedule: ScheduleDraft;
}

/**
 * The target URI is shown but can't be edited, and the loaded record is only the base for updates.
 */
export type EditableField = Exclude<keyof CompileConfigurationValue, 'loaded' | 'toUri'>;

export const sourcesRequiredText = (t: Translate): string =>
  t('halvetbot_compile_sources_required', {}, '请至少选择一个编译来源');

export const skillRequiredText = (t: Translate): string =>
  t('halvetbot_compile_skill_required', {}, '请选择一个 Skill');

export const scheduleUnavailableText = (t: Translate): string =>
  t('compile_configuration_schedule_unavailable', {}, '暂时无法解析更新策略，请刷新配置后重试');

/** Returns nothing when the stored schedule can't be read. */
export function toCompileConfigurationValue(
  config: CompileConfigRecord,
): CompileConfigurationValue | undefined {
  // There is no partial value: without a readable schedule the other fields can't be edited
  // either.
  const schedule = readSchedule(config);
  if (!schedule) return undefined;
  const teamStandards = config.teamStandards?.map(pathSelection);
  return {
    loaded: config,
    sources: config.sources.map(pathSelection),
    skill: config.skillUri.trim() ? pathSelection(config.skillUri) : undefined,
    teamStandards: teamStandards && normalizeSelection('teamStandards', teamStandards),
    toUri: config.toUri,
    instruction: config.instruction,
    schedule,
  };
}

/** Returns the loaded configuration with one field replaced. Throws a message for the user if that is invalid. */
export function buildCompileConfigUpdate(
  edited: CompileConfigurationValue,
  field: EditableField,
  t: Translate,
): CompileConfigUpdateInput {
  const config = edited.loaded;
  // The stored schedule must be readable even if the edited value holds a valid new one.
  const unedited = toCompileConfigurationValue(config);
  if (!unedited) throw new Error(scheduleUnavailableText(t));
  const merged: CompileConfigurationValue = { ...unedited, [field]: edited[field] };
  const { sources, teamStandards, instruction, schedule } = merged;

  // Sources, skill and schedule are checked on every save, whichever field was edited. A record
  // without sources thus can't get a new instruction before it has some.
  if (sources.length === 0 || !sources.every((source) => isAcceptableSelection('sources', source))) {
    throw new Error(sourcesRequiredText(t));
  }
  // The team skill is filled in only while sources are saved. Saving another field of a team task
  // that has no skill fails below.
  const impliesTeamSkill = field === 'sources' && config.compileName.trim() === TEAM_COMPILE_NAME;
  const skill = merged.skill ?? (impliesTeamSkill ? pathSelection(TEAM_COMPILE_SKILL_URI) : undefined);
  if (!skill || !isAcceptableSelection('skill', skill)) throw new Error(skillRequiredText(t));
  if (!isValidSchedule(schedule)) {
    throw new Error(t('compile_configuration_schedule_invalid', {}, '请填写有效的更新策略'));
  }

  // The spread carries along fields that the form doesn't know, such as additional arguments. Team
  // standards are sent as stored unless they were edited, because the form's copy is normalized.
  // The schedule is rewritten only when it was edited, which preserves a paused one of an unknown
  // kind.
  return {
    ...config,
    sources: pathsOf(sources),
    skillUri: skill.canonicalPath,
    instruction,
    teamStandards: field === 'teamStandards' ? pathsOf(teamStandards ?? []) : config.teamStandards,
    ...(field === 'schedule' && writeSchedule(schedule, config)),
  };
}
