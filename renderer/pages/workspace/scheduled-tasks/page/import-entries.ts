/*
 * Holds two fixed menus of data sources and picks one by connection mode: 'email' gets the cloud
 * entries, and other modes get the server entries. Each entry joins an import dialog action with
 * its two labels and an icon.
 */
import {
  BranchIcon,
  ClockIcon,
  CloudIcon,
  FileIcon,
  FolderIcon,
  LinkIcon,
  RefreshIcon,
  RemoteFileIcon,
  UploadIcon,
} from '@renderer/components/icons/line-icons';
import type { ConnectionMode } from '@shared/connections';
import type { ComponentType } from 'react';
import type { ImportDialogAction } from '../../import/import-action';

interface ImportEntry {
  /**
   * The type makes an entry fail to compile if its action isn't one of `ImportDialogAction`.
   */
  key: ImportDialogAction;
  chinese: string;
  english: string;
  /**
   * A component, not an element, so that whoever draws the entry can choose the size.
   */
  Icon: ComponentType<{ size?: number }>;
}

/**
 * Callers receive this very array, so sorting or editing the result would change the menu for
 * later calls.
 */
const CLOUD_ENTRIES: ImportEntry[] = [
  { key: 'merrow-doc', chinese: 'Merrow文档', english: 'Merrow Docs', Icon: FileIcon },
  { key: 'merrow-project', chinese: 'Merrow项目', english: 'Merrow Project', Icon: FolderIcon },
  { key: 'git', chinese: '代码仓库', english: 'Code Repository', Icon: LinkIcon },
  { key: 'dingtalk', chinese: '钉钉文档', english: 'DingTalk Docs', Icon: FileIcon },
  { key: 'confluence', chinese: 'Confluence', english: 'Confluence', Icon: RefreshIcon },
];

/**
 * No key occurs in both lists: a repository is 'git' above and 'remote-git' here.
 */
const SERVER_ENTRIES: ImportEntry[] = [
  { key: 'new-watch', chinese: '新增定时同步', english: 'Add Scheduled Sync', Icon: ClockIcon },
  { key: 'web', chinese: '网页 / 站点导入', english: 'Web / Site', Icon: LinkIcon },
  { key: 'remote-git', chinese: 'Git 代码仓库', english: 'Git Repository', Icon: BranchIcon },
  { key: 'remote-merrow', chinese: 'Merrow / Skiv 文档', english: 'Merrow / Skiv Docs', Icon: FileIcon },
  { key: 'remote-file', chinese: '远程文件链接', english: 'Remote File URL', Icon: RemoteFileIcon },
  { key: 'remote-pylo', chinese: 'Pylo 对象存储', english: 'Pylo Storage', Icon: CloudIcon },
  { key: 'folder-watch', chinese: '监控本机目录自动同步', english: 'Watch Local Folder', Icon: RefreshIcon },
  { key: 'local', chinese: '本地文件上传', english: 'Local Upload', Icon: UploadIcon },
];

/** Returns the kinds of data source that a connection can add. */
export const importEntriesOf = (mode: ConnectionMode): ImportEntry[] =>
  mode === 'email' ? CLOUD_ENTRIES : SERVER_ENTRIES;
