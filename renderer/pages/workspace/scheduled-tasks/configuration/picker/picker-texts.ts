/*
 * Supplies wording for a picker mode, a root path or an error. The functions keep no state and
 * only pass keys and default texts to the translator. The two that may have nothing to say return
 * undefined, so that callers can fall back to another text with `??`.
 */
import { isQuotaError } from '../../model/compile-errors';
import type { Translate } from '../../model/translate';
import type { CompilePickerMode } from '../selection/compile-picker-node';

/** The texts that depend on what is being chosen. */
export function pickerTexts(mode: CompilePickerMode, t: Translate) {
  const sourcesTitle = t('compile_select_source_directories', {}, '选择生成 Wiki 的源目录');
  const targetTitle = t('compile_target_directory_tree', {}, '选择已有目标目录');
  const directoryName = t('compile_directory_name_search_field', {}, '目录名称');
  // All the texts are looked up on each call and one entry is then picked by mode. A new mode
  // needs its own entry, or the lookup gives undefined.
  return {
    sources: {
      title: sourcesTitle,
      tree: t('compile_source_directory_tree', {}, '选择来源目录'),
      search: directoryName,
    },
    teamStandards: {
      title: sourcesTitle,
      tree: t('compile_team_standards_select', {}, '选择团队标准'),
      search: t('compile_team_standards_search', {}, '搜索目录或文档'),
    },
    skill: {
      title: t('halvetbot_compile_select_skill', {}, '选择编译 Wiki 的 Skill'),
      tree: t('halvetbot_compile_skill_tree', {}, '选择 Skill 文件'),
      search: t('compile_skill_name_search_field', {}, 'skill 名称'),
    },
    target: { title: targetTitle, tree: targetTitle, search: directoryName },
  }[mode];
}

export function pickerRootDescription(path: string, t: Translate): string | undefined {
  switch (path) {
    case 'halvet://user':
      return t('compile_picker_user_description', {}, 'User的个性化记忆');
    case 'halvet://agent':
      return t('compile_picker_agent_description', {}, '共享的知识资料');
    case 'halvet://resources':
      return t('compile_picker_resources_description', {}, '数据库内的共享知识资料');
    case 'halvet://system':
      return t('compile_picker_system_description', {}, '系统设置的技能等');
    default:
      return undefined;
  }
}

export function rateLimitText(error: unknown, t: Translate): string | undefined {
  if (!isQuotaError(error)) return undefined;
  return t('quorindale_request_rate_limited', {}, '请求过于频繁，已触发接口限流，请稍后重试');
}
