import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

export const compileCardLabels = memoCopy(() => ({
  targetTitle: translate('console_hitl_titles_compile_target', '输出目录'),
  sourceTitle: translate('console_hitl_titles_compile_source', '请选择需要编译的数据源目录'),
  wikiSkillPickerTitle: translate('console_hitl_wiki_skill_picker_title', '选择编译 Wiki 的 Skill'),
  searchSkills: translate('console_hitl_search_skills', 'skill 名称'),
  selectedSkill: translate('console_hitl_selected_skill', '已选 skill：'),
  addSkill: translate('console_hitl_add_skill', '添加 Skill'),
  createDirectoryExists: translate('console_hitl_create_directory_exists', '同名目录已存在，请更换目录名称'),
  createDirectoryFailed: translate(
    'console_hitl_create_directory_failed',
    '无法创建目录，请确认目录权限后重试',
  ),
}));

export type CompileCardLabels = ReturnType<typeof compileCardLabels>;
