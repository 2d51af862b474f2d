/*
 * Gathers the wizard's texts in one table, where each entry passes translate a key and a Chinese
 * text. Fixed texts are strings, while those that mention a task, a URI, a time or a number are
 * functions, called once the value is known. The table is built inside a callback, so each run of
 * it asks translate afresh. `titles` and `confirmationTitles` share the same step keys and have to
 * change together, while the wiki and report variants of a title are entries of their own.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

/** The texts of the compile wizard and its pickers. */
export const compileCardLabels = memoCopy(() => ({
  titles: {
    compile_output_type: translate('console_hitl_titles_compile_output_type', '产物类型'),
    compile_source: translate('console_hitl_titles_compile_source', '请选择需要编译的数据源目录'),
    compile_target: translate('console_hitl_titles_compile_target', '输出目录'),
    compile_name: translate('console_hitl_titles_compile_name', '确认任务名称'),
    compile_skill: translate('console_hitl_titles_compile_skill', '编译技能'),
    compile_instruction: translate('console_hitl_titles_compile_instruction', '填写补充要求'),
    compile_schedule: translate('console_hitl_titles_compile_schedule', '更新的频次和时间？'),
  },
  sourceTitleWiki: translate('console_hitl_source_title_wiki', '选择生成 Wiki 的源目录'),
  sourceTitleReport: translate('console_hitl_source_title', '选择生成日报的源目录'),
  targetTitleWiki: translate('console_hitl_target_title_wiki', 'Wiki 保存目录位置？'),
  targetTitleReport: translate('console_hitl_target_title', '日报保存目录位置？'),
  skillTitleWiki: translate('console_hitl_skill_title_wiki', '选择编译 Wiki 的 Skill'),
  skillTitleReport: translate('console_hitl_skill_title', '选择编译日报的 Skill'),

  confirmationTitles: {
    compile_output_type: translate('console_hitl_confirmation_titles_compile_output_type', '产物类型'),
    compile_source: translate('console_hitl_confirmation_titles_compile_source', '数据源目录'),
    compile_target: translate('console_hitl_confirmation_titles_compile_target', '输出目录'),
    compile_name: translate('console_hitl_confirmation_titles_compile_name', '任务名称'),
    compile_skill: translate('console_hitl_confirmation_titles_compile_skill', '编译技能'),
    compile_instruction: translate('console_hitl_confirmation_titles_compile_instruction', '补充要求'),
    compile_schedule: translate('console_hitl_confirmation_titles_compile_schedule', '更新的频次和时间'),
  },
  confirmationTitleWiki: translate('console_hitl_confirmation_title_wiki', '确认生成 Wiki 的全部信息'),
  confirmationTitle: translate('console_hitl_confirmation_title', '确认配置'),
  empty: translate('console_hitl_empty', '未填写'),
  // The names in braces have to match the properties of the object passed last, here `time`. The
  // caller supplies the time as finished text: '09:00' makes the Chinese text read '每日 09:00'.
  daily: (time: string) => translate('console_hitl_daily', '每日 {time}', { time }),
  // The Chinese text has no space before the weekday, so the caller passes a word that can follow
  // '每' directly: '周一' and '09:00' give '每周一 09:00'. As both placeholders are named, a translation
  // can put them in another order.
  weekly: (weekday: string, time: string) =>
    translate('console_hitl_weekly', '每{weekday} {time}', { weekday, time }),
  unanswered: translate('console_hitl_unanswered', '已发送，但没有收到回复'),
  checkedBeforeRepeat: translate(
    'console_hitl_checked_before_repeat',
    '再次提交时，会先确认编译是否已经开始。',
  ),
  // Only states that the name is taken. The choices that go with it are the separate entries
  // below, one to update the task and one to create another.
  taskExists: (name: string) => translate('console_hitl_task_exists', '任务 {name} 已存在', { name }),
  // The label names the task but not the consequence. The hint after it says that the task's
  // configuration and pages are replaced, so the two belong together.
  updateTask: (name: string) => translate('console_hitl_update_task', '更新 {name}', { name }),
  updateTaskHint: translate('console_hitl_update_task_hint', '替换它的配置和页面'),
  // The counterpart to `updateTask`, worded as creating a separate task. Its argument is therefore
  // the name of the new task, not of the one that exists: 'wiki整理 2' gives '另建 wiki整理 2'.
  createTask: (name: string) => translate('console_hitl_create_task', '另建 {name}', { name }),
  wikiTaskName: translate('console_hitl_wiki_task_name', 'wiki整理'),

  // The codes of the wizard's checks are keys of this table.
  required: translate('console_hitl_required', '请填写此项'),
  nameInvalid: translate(
    'console_hitl_name_invalid_with_spaces',
    '名称可使用汉字、英文字母、数字、下划线、连字符和空格。首尾不能有空格，开头不能是连字符。纯 ASCII 名称最多 64 个字符，含汉字时最多 32 个字符。',
  ),
  uriInvalid: translate('console_hitl_uri_invalid', '请输入以 halvet:// 开头的 Quorindale URI'),
  sourceCheckFailed: translate('console_hitl_source_check_failed', '无法确认来源目录。'),
  skillCheckFailed: translate('console_hitl_skill_check_failed', '无法确认编译技能。'),
  targetOverlap: translate('console_hitl_target_overlap', '输出目录不能与来源目录相同，也不能互相包含。'),
  targetSkillNamespace: translate(
    'console_hitl_target_skill_namespace',
    '请选择技能命名空间本身，请勿选择具体技能目录。',
  ),
  targetNamespaceRoot: translate('console_hitl_target_namespace_root', '请选择资源或记忆命名空间下的目录。'),
  targetNotDirectory: translate('console_hitl_target_not_directory', '此路径已存在同名文件，请选择目录。'),
  targetReadOnly: translate('console_hitl_target_read_only', '此目录不可写，请选择其他位置。'),
  targetCheckFailed: translate('console_hitl_target_check_failed', '无法确认输出目录，请重试。'),

  sourceUriHint: translate('console_hitl_source_uri_hint', '每行输入一个 Halvet URI。'),
  sourceDirectoryPlaceholder: translate('console_hitl_source_directory_placeholder', '请选择目录'),
  // Takes the directory's URI, so that the texts for several chosen directories differ from one
  // another.
  removeDirectory: (uri: string) => translate('console_hitl_remove_directory', '移除 {uri}', { uri }),
  // Hands over the bare number and chooses no plural form itself: 12 gives '查看全部 12 个源目录'. A
  // wording for another language has to suit whatever count arrives.
  viewAllSources: (count: number) =>
    translate('console_hitl_view_all_sources', '查看全部 {count} 个源目录', { count }),
  clearSources: translate('console_hitl_clear_sources', '清空'),
  // The URI is a placeholder rather than being appended to a fixed text, so a translation needn't
  // keep it at the end as the Chinese text does.
  saveToDirectory: (uri: string) => translate('console_hitl_save_to_directory', '保存至 {uri}', { uri }),
  customDirectory: translate('console_hitl_custom_directory', '自定义目录位置'),
  blockedTarget: {
    same: (source: string) =>
      translate('console_hitl_blocked_target_suggestion_same', '{source} 已选为源目录，请另选保存位置。', {
        source,
      }),
    'inside-source': (source: string) =>
      translate(
        'console_hitl_blocked_target_suggestion_inside_source',
        '保存目录在源目录 {source} 内，请另选位置。',
        { source },
      ),
    'contains-source': (source: string) =>
      translate(
        'console_hitl_blocked_target_suggestion_contains_source',
        '保存目录包含源目录 {source}，请另选位置。',
        { source },
      ),
  },
  createDirectoryExists: translate('console_hitl_create_directory_exists', '同名目录已存在，请更换目录名称'),
  createDirectoryFailed: translate(
    'console_hitl_create_directory_failed',
    '无法创建目录，请确认目录权限后重试',
  ),
  instructionsPlaceholder: translate('console_compile_instructions_placeholder', '请输入本次编译的补充说明'),

  skillDetails: translate('console_hitl_skill_details', '详情'),
  chooseCustomSkill: translate('console_hitl_choose_custom_skill', '选择自定义技能'),
  checkingSelection: translate('console_hitl_checking_selection', '正在确认建议资源…'),
  wikiSkillPickerTitle: translate('console_hitl_wiki_skill_picker_title', '选择编译 Wiki 的 Skill'),
  searchSkills: translate('console_hitl_search_skills', 'skill 名称'),
  selectedSkill: translate('console_hitl_selected_skill', '已选 skill：'),
  addSkill: translate('console_hitl_add_skill', '添加 Skill'),
  skillUploadTitle: translate('console_hitl_skill_upload_title', '上传 skill 文件'),
  back: translate('console_hitl_back', '返回'),
  skillFile: translate('console_hitl_skill_file', 'skill 文件'),
  skillFileUploading: translate('console_hitl_skill_file_uploading', '上传中…'),
  removeSkillFile: translate('console_hitl_remove_skill_file', '移除文件'),
  chooseSkillFile: translate('console_hitl_choose_skill_file', '点击或拖拽 SKILL.md 文件到此处上传'),
  skillSaveDirectory: translate('console_hitl_skill_save_directory', '保存到目录'),
  skillUploadCancel: translate('console_hitl_skill_upload_cancel', '取消'),
  skillUploadConfirm: translate('console_hitl_skill_upload_confirm', '确定'),
  skillFileInvalid: translate('console_hitl_skill_file_invalid', '请选择一个名为 SKILL.md 的文件。'),
  skillFileUnreadable: translate('console_hitl_skill_file_unreadable', '无法读取 SKILL.md，请重新选择文件。'),
  // Takes the full URI instead of a bare skill name, so the text shows which location is already
  // occupied. `replaceSkill` below is the separate label for overwriting it.
  skillExists: (uri: string) => translate('console_hitl_skill_exists', '{uri} 已存在。', { uri }),
  replaceSkill: translate('console_hitl_replace_skill', '替换'),
  skillUploadMissingPath: translate('console_hitl_skill_upload_missing_path', '上传结果缺少技能路径。'),
}));
