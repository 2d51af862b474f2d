/*
 * Derives a compile task's type, its label and its skill's name from the skill's URI. For the
 * type, the URI is first reduced to the skill's directory, so a directory and the SKILL.md inside
 * it give the same result.
 */
import { trimTrailingSlashes, uriBaseName } from '@shared/slash-paths';
import { canonicalHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import { skillDirectoryUri, skillFileUri } from '@workspace-ui/compile/uri-rules';
import type { Translate } from './translate';

/** In the order of the list's filter. */
export const COMPILE_TASK_TYPES = ['team-experience', 'wiki', 'report'] as const;
/**
 * Derived from the list above, so a new type is added there.
 */
export type CompileTaskType = (typeof COMPILE_TASK_TYPES)[number];

export const TEAM_COMPILE_SKILL_URI = 'halvet://system/compile/global/team-compile';
export const TEAM_COMPILE_NAME = 'team_compile';

export const isTeamCompileSkill = (skillUri: string): boolean =>
  skillDirectoryOf(skillUri) === TEAM_COMPILE_SKILL_URI;

/**
 * Either sign is enough: the name counts whatever the skill is.
 */
export const isTeamCompileTask = (name: string, skillUri: string): boolean =>
  name.trim() === TEAM_COMPILE_NAME || isTeamCompileSkill(skillUri);

/**
 * The leading slash makes the last segment match as a whole: ".../skills/wiki" is a wiki,
 * ".../my-wiki" has no type. ".../daily-report/SKILL.md" is reduced to its directory first and
 * gives "report".
 */
export function compileTaskTypeOf(skillUri: string): CompileTaskType | undefined {
  if (isTeamCompileSkill(skillUri)) return 'team-experience';
  const directory = skillDirectoryOf(skillUri);
  if (directory.endsWith('/wiki') || directory.endsWith('/llm-wiki')) return 'wiki';
  return directory.endsWith('/daily-report') ? 'report' : undefined;
}

export function compileTaskTypeLabel(type: CompileTaskType | undefined, t: Translate): string {
  if (type === 'team-experience') return t('team_experience_guide_title', {}, '团队经验');
  if (type === 'report') return t('compile_task_type_report', {}, '日报 / 周报');
  return type === 'wiki' ? 'Wiki' : '-';
}

/** Returns the name and the SKILL.md of a skill that is given by its directory or by that file. */
export function skillNameFromUri(uri: string): { skillName: string; skillUri: string } {
  const trimmed = trimTrailingSlashes(uri.trim());
  // Blank input, or slashes alone, ends here, so no SKILL.md path is built from nothing.
  if (!trimmed) return { skillName: '', skillUri: '' };
  return { skillName: uriBaseName(skillDirectoryUri(trimmed)), skillUri: skillFileUri(trimmed) };
}

/**
 * Defined after the functions that use it, which works because they read it only when called, once
 * the module has loaded.
 */
const skillDirectoryOf = (skillUri: string): string => skillDirectoryUri(canonicalHalvetUri(skillUri));
