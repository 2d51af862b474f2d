import { useNotices } from '@renderer/components/actions/notices';
import { textIn } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { FolderSyncRuleView } from '@shared/folder-sync';
import { LOCAL_MACHINE_ID } from '@shared/machines';
import type { InterfaceLanguage } from '@shared/preferences';
import { Alert, Button, Switch, Tag } from 'antd';
import { useImportRequest } from '../flow/use-import-request';
import { FieldRow } from '../import-frame';
import { ScopeTag } from '../target/scope-tag';

const STATUS_TAGS = {
  syncing: { color: 'blue', chinese: '同步中', english: 'Syncing' },
  watching: { color: 'cyan', chinese: '实时监控中', english: 'Watching' },
  error: { color: 'red', chinese: '异常', english: 'Error' },
  paused: { color: undefined, chinese: '已暂停', english: 'Paused' },
};

const SHOWN_EVENTS = 3;

export function FolderRuleCard({
  rule,
  language,
}: {
  rule: FolderSyncRuleView;
  language: InterfaceLanguage;
}) {
  const text = textIn(language);
  const { toast, notifyFailure } = useNotices();
  const syncing = useImportRequest(text('同步失败', 'Sync failed'));
  const { folderSync } = DesktopApi;
  const { id, folderName, localPath, machineId, syncedFilesCount, lastSyncedAt, recentEvents } = rule;
  const status = STATUS_TAGS[rule.status];
  const isLocal = !machineId || machineId === LOCAL_MACHINE_ID;
  const machine = rule.machineName || machineId;

  async function syncNow(): Promise<void> {
    const { ok, error, uploadedCount: count } = await folderSync.syncNow(id);
    if (!ok) throw new Error(error);
    if (count > 0) toast('success', text(`已同步 ${count} 个变更文件`, `Synced ${count} changed file(s)`));
    else toast('success', text('目录已是最新，无需重复上传', 'Folder is already up to date'));
  }

  return (
    <section className="kx-import__box kx-folder-watch" aria-label={folderName}>
      <FieldRow>
        <b className="kx-import__line" title={folderName}>
          {folderName}
        </b>
        <ScopeTag scope={rule.targetScope} language={language} />
        <Tag color={status.color}>{text(status.chinese, status.english)}</Tag>
        <Switch
          size="small"
          aria-label={folderName}
          checked={rule.enabled}
          onChange={(enabled) => notifyFailure(folderSync.toggleRule(id, enabled))}
        />
      </FieldRow>
      <div className="kx-import__hint">
        <div>
          {(isLocal ? text('本机：', 'Local: ') : text(`远端（${machine}）：`, `Remote (${machine}): `)) +
            localPath}
        </div>
        <div>{text('目标：', 'Target: ') + rule.targetUri}</div>
        <div>
          {text(`已追踪 ${syncedFilesCount} 个文件`, `Tracking ${syncedFilesCount} file(s)`)}
          {lastSyncedAt &&
            ` · ${text('最近同步：', 'Last synced: ')}${new Date(lastSyncedAt).toLocaleTimeString()}`}
        </div>
      </div>
      {rule.lastError && <Alert showIcon type="error" title={rule.lastError} />}
      {recentEvents.length > 0 && (
        <ul>
          {recentEvents.slice(0, SHOWN_EVENTS).map((event) => (
            <li key={`${event.timestamp} ${event.relativePath}`} data-status={event.status}>
              <span className="kx-import__line" title={event.relativePath}>
                {event.relativePath}
              </span>
              <span>
                {event.status === 'synced'
                  ? text('已同步', 'Synced')
                  : text('失败：', 'Failed: ') + (event.error ?? '')}
              </span>
            </li>
          ))}
        </ul>
      )}
      <footer>
        <Button
          size="small"
          loading={syncing.busy || rule.status === 'syncing'}
          onClick={() => syncing.run(syncNow)}
        >
          {text('立即同步', 'Sync Now')}
        </Button>
        {isLocal && (
          <Button size="small" onClick={() => notifyFailure(folderSync.openFolder(localPath))}>
            {text('打开本机目录', 'Open Local Folder')}
          </Button>
        )}
        <Button size="small" danger onClick={() => notifyFailure(folderSync.removeRule(id))}>
          {text('移除', 'Remove')}
        </Button>
      </footer>
    </section>
  );
}
