import './import-resources-menu.css';
import {
  BookIcon,
  BranchIcon,
  ClockIcon,
  CloudIcon,
  FileIcon,
  GlobeIcon,
  LinkIcon,
  RefreshIcon,
  ServerIcon,
  UploadIcon,
} from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import type { ConnectionMode } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import { Dropdown, type DropdownProps } from '@ui-base/controls/dropdown/dropdown';
import { DropdownContext } from '@ui-base/controls/dropdown/dropdown-context';
import { DropdownItem } from '@ui-base/controls/dropdown/dropdown-item';
import { type ComponentType, type ReactNode, useContext, useState } from 'react';
import { CLOUD_CONNECTOR_ITEMS, type ImportDialogAction } from './import-action';

export interface ImportResourcesMenuProps {
  trigger: DropdownProps['trigger'];
  connectionMode: ConnectionMode;
  watchedFolderCount: number;
  /** The number of watched folders that need the user. */
  needsUserCount: number;
  language: InterfaceLanguage;
  onSelect(action: ImportDialogAction): void;
  /** Without this handler the menu has no entry for the scheduled-task page. */
  onOpenScheduledTasks?(): void;
}

export function ImportResourcesMenu({
  trigger,
  connectionMode,
  watchedFolderCount,
  needsUserCount,
  language,
  onSelect,
  onOpenScheduledTasks,
}: ImportResourcesMenuProps) {
  const text = textIn(language);
  const title = text('导入资源（支持共享 / 个人目录）', 'Import Resources (Shared / Personal)');
  return (
    <Dropdown trigger={trigger} alignment="start" menuClassName="kx-import-menu">
      <fieldset aria-label={title}>
        <p aria-hidden="true">{title}</p>
        <Entry action="local" Icon={UploadIcon} onSelect={onSelect}>
          {text('本地文件 / 文件夹上传', 'Upload Local Files / Folders')}
        </Entry>
        <Entry action="folder-watch" Icon={RefreshIcon} onSelect={onSelect}>
          {text('监控本地目录自动同步', 'Watch Local Folder')}
          {needsUserCount > 0 ? (
            <small data-warning>
              {needsUserCount + text(' 待处理', needsUserCount === 1 ? ' needs you' : ' need you')}
            </small>
          ) : (
            watchedFolderCount > 0 && <small>{watchedFolderCount + text(' 运行中', ' active')}</small>
          )}
        </Entry>
        <Entry action="web" Icon={GlobeIcon} onSelect={onSelect}>
          {connectionMode === 'email'
            ? text('网页链接导入', 'Import Web Links')
            : text('网页 / 站点导入', 'Web Page / Site')}
        </Entry>
        <CloudSyncSubmenu
          connectionMode={connectionMode}
          language={language}
          onSelect={onSelect}
          onOpenScheduledTasks={onOpenScheduledTasks}
        />
      </fieldset>
      <hr />
      <Entry action="skill" Icon={BookIcon} onSelect={onSelect}>
        {text('导入 Skill', 'Import Skill')}
      </Entry>
    </Dropdown>
  );
}

type SubmenuProps = Omit<ImportResourcesMenuProps, 'trigger' | 'watchedFolderCount' | 'needsUserCount'>;

function CloudSyncSubmenu({ connectionMode, language, onSelect, onOpenScheduledTasks }: SubmenuProps) {
  const text = textIn(language);
  const parentMenu = useContext(DropdownContext);
  const [open, setOpen] = useState(false);
  const select = (action: ImportDialogAction) => {
    parentMenu?.close();
    if (action === 'scheduled-tasks') onOpenScheduledTasks?.();
    else onSelect(action);
  };
  const trigger = (
    <DropdownItem
      data-import-submenu="cloud-sync"
      closeOnClick={false}
      // Hovering has opened the submenu already, and the click must not toggle it shut.
      onClickCapture={(event) => open && event.stopPropagation()}
      onKeyDown={(event) => event.key === 'ArrowRight' && event.currentTarget.click()}
    >
      <CloudIcon size={14} />
      {text('云端同步任务', 'Cloud Sync Tasks')}
    </DropdownItem>
  );
  return (
    <Dropdown
      trigger={trigger}
      triggerMode="hover"
      placement="right"
      alignment="start"
      menuClassName="kx-import-menu"
      open={open}
      onOpenChange={setOpen}
    >
      {connectionMode === 'email' ? (
        CLOUD_CONNECTOR_ITEMS.map(({ key, chinese, english }) => (
          <Entry key={key} action={key} onSelect={select}>
            {text(chinese, english)}
          </Entry>
        ))
      ) : (
        <>
          <Entry action="remote-git" Icon={BranchIcon} onSelect={select}>
            {text('Git 代码仓库', 'Git Repository')}
          </Entry>
          <Entry action="remote-merrow" Icon={FileIcon} onSelect={select}>
            {text('Merrow / Skiv 文档', 'Merrow / Skiv Docs')}
          </Entry>
          <Entry action="remote-file" Icon={LinkIcon} onSelect={select}>
            {text('远程文件链接', 'Remote File URL')}
          </Entry>
          <Entry action="remote-pylo" Icon={ServerIcon} onSelect={select}>
            {text('Pylo 对象存储', 'Pylo Storage')}
          </Entry>
        </>
      )}
      {onOpenScheduledTasks && (
        <>
          <hr />
          <Entry action="scheduled-tasks" Icon={ClockIcon} onSelect={select}>
            {text('定时任务管理', 'Scheduled Tasks')}
          </Entry>
        </>
      )}
    </Dropdown>
  );
}

interface EntryProps {
  action: ImportDialogAction;
  Icon?: ComponentType<{ size?: number }>;
  children: ReactNode;
  onSelect(action: ImportDialogAction): void;
}

const Entry = ({ action, Icon, children, onSelect }: EntryProps) => (
  <DropdownItem data-import-item={action} onClick={() => onSelect(action)}>
    {Icon && <Icon size={14} />}
    {children}
  </DropdownItem>
);
