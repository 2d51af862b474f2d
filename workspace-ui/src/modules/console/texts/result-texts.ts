import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

export const resultTexts = memoCopy(() => ({
  noTasks: translate('console_no_tasks', '暂无任务'),
  grepLimitReached: translate('console_grep_limit_reached', '已达到搜索上限，可能还有其他匹配结果。'),
  moreEntries: translate('console_more_entries', '该目录还有更多条目，可调高 --node-limit 列出。'),
  moreMatches: translate('console_more_matches', '可能还有更多匹配结果，可调高 --node-limit 列出。'),
  telemetryResult: (value: string) => translate('console_telemetry_result', '遥测：{value}', { value }),
  taskResult: translate('console_task_result', '任务结果'),
  localResourceImportHelp: translate(
    'console_local_resource_import_help',
    '传入网页链接或仓库地址可直接导入。直接执行命令或仅传入本地路径，会打开「本地上传」页面，可选择文件或文件夹。',
  ),
  localResourceImportSummary: translate(
    'console_local_resource_import_summary',
    '导入网页链接或仓库，也可打开「本地上传」选择文件或文件夹',
  ),
}));
