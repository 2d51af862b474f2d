import { textIn } from '@renderer/language/pick-text';
import type { ConnectionMode } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';

/** The connectors of an e-mail connection, which are configured in the hosted console. */
export const CLOUD_CONNECTOR_ITEMS = [
  { key: 'merrow-doc', chinese: 'Merrow文档', english: 'Merrow Docs' },
  { key: 'merrow-project', chinese: 'Merrow项目', english: 'Merrow Project' },
  { key: 'git', chinese: '代码仓库（Git）', english: 'Code Repository (Git)' },
  { key: 'dingtalk', chinese: '钉钉文档', english: 'DingTalk Docs' },
  { key: 'confluence', chinese: 'Confluence', english: 'Confluence' },
] as const;

type CloudConnectorAction = (typeof CLOUD_CONNECTOR_ITEMS)[number]['key'];

/** The actions that open a modal. */
export type ImportModalAction =
  | 'local'
  | 'folder-watch'
  | 'web'
  | 'skill'
  | 'remote-git'
  | 'remote-merrow'
  | 'remote-file'
  | 'remote-pylo'
  | 'new-watch';

export type ImportDialogAction = ImportModalAction | CloudConnectorAction | 'scheduled-tasks';

export const isCloudConnector = (action: ImportDialogAction): action is CloudConnectorAction =>
  CLOUD_CONNECTOR_ITEMS.some(({ key }) => key === action);

export function isRemoteForm(action: ImportDialogAction, mode: ConnectionMode): boolean {
  return action === 'web' ? mode !== 'email' : action === 'new-watch' || action.startsWith('remote-');
}

export function importDialogTitle(
  action: ImportDialogAction,
  mode: ConnectionMode,
  language: InterfaceLanguage,
): string {
  const text = textIn(language);
  switch (action) {
    case 'local':
      return text('本地上传资源', 'Upload Local Resources');
    case 'folder-watch':
      return text('监控本地目录并自动同步', 'Watch Local Folder & Auto-Sync');
    case 'web':
      return mode === 'email'
        ? text('导入网页链接', 'Import Web Links')
        : text('网页 / 站点导入', 'Import Web Page / Site');
    case 'remote-git':
      return text('导入 Git 代码仓库', 'Import Git Repository');
    case 'remote-merrow':
      return text('导入Merrow / Skiv 文档', 'Import Merrow / Skiv Docs');
    case 'remote-file':
      return text('导入远程文件链接', 'Import Remote File URL');
    case 'remote-pylo':
      return text('导入 Pylo 对象存储', 'Import from Pylo Storage');
    case 'new-watch':
      return text('新增定时同步任务', 'Add Scheduled Sync Task');
    case 'skill':
      return text('导入 Skill', 'Import Skill');
    default:
      return text('导入资源', 'Import Resources');
  }
}
