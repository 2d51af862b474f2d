/*
 * Builds the default texts for the details section of an error view. They are made inside a
 * function and not on import, so they can follow a change of language.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

export const errorContentLabels = memoCopy(() => ({
  details: translate('error_content_details', '查看详情'),
  hideDetails: translate('error_content_hide_details', '收起详情'),
  detailsTitle: translate('error_content_details_title', '诊断信息'),
  copyDetails: translate('error_content_copy_details', '复制详情'),
  copied: translate('error_content_copied', '已复制'),
  copyFailed: translate('error_content_copy_failed', '复制失败'),
}));

export type ErrorContentLabels = ReturnType<typeof errorContentLabels>;
