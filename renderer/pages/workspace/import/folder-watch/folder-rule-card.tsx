import { useNotices } from '@renderer/components/actions/notices';
import { countOf } from '@renderer/language/count-of';
import { textIn } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { FolderSyncRuleView } from '@shared/folder-sync';
import { LOCAL_MACHINE_ID } from '@shared/machines';
import type { InterfaceLanguage } from '@shared/preferences';
import { formatDateTime } from '@ui-base/text/format-date-time';
import { Alert, Button, Switch, Tag } from 'antd';
import { useImportRequest } from '../flow/use-import-request';
import { FieldRow } from '../import-frame';
import { ScopeTag } from '../target/scope-tag';
import { countLeftOut, namesOf, UnsyncedFiles } from './unsynced-files';

const STATUS_TAGS = {
  syncing: { color: 'blue', chinese: '同步中', english: 'Syncing' },
  watching: { color: 'cyan', chinese: '实时监控中', english: 'Watching' },
  conflict: { color: 'orange', chinese: '有冲突', english: 'Conflict' },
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
  const replacing = useImportRequest(text('替换失败', 'The files could not be replaced'));
  const keeping = useImportRequest(text('操作失败', 'The conflict could not be settled'));
  const { folderSync } = DesktopApi;
  const { id, folderName, localPath, machineId, syncedFilesCount, lastSyncedAt, recentEvents, conflicts } =
    rule;
  const status = STATUS_TAGS[rule.status];
  const isLocal = !machineId || machineId === LOCAL_MACHINE_ID;
  const machine = rule.machineName || machineId;

  async function sync(
    request: typeof folderSync.syncNow,
    nothingSent = text('目录已是最新，无需重复上传', 'Folder is already up to date'),
  ): Promise<void> {
    const { ok, error, uploadedCount: count, state } = await request(id);
    if (!ok) throw new Error(error);
    const current = state.rules.find((other) => other.id === id);
    if (count > 0) toast('success', text(`已同步 ${count} 个变更文件`, `Synced ${count} changed file(s)`));
    // The folder was removed meanwhile.
    else if (!current) return;
    else if (current.status === 'syncing') toast('info', text('正在同步', 'A sync is under way'));
    else if (current.conflicts.count > 0) {
      toast('warning', text('有文件存在冲突，等待您确认', 'Some files are in conflict and wait for you'));
    } else if (countLeftOut(current) > 0 || current.leftOut.limit) {
      toast('success', text('没有新的变更，部分内容不参与同步', 'No new changes. Some files are left out'));
    } else toast('success', nothingSent);
  }

  const keepServerFiles = () =>
    sync(folderSync.keepServerFiles, text('已保留服务器上的版本', "The server's files were kept"));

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
          {rule.waitingCount > 0 &&
            ` · ${text(`${rule.waitingCount} 个待同步`, `${rule.waitingCount} waiting`)}`}
          {lastSyncedAt &&
            ` · ${text('最近同步：', 'Last synced: ')}${formatDateTime(Date.parse(lastSyncedAt))}`}
        </div>
        <UnsyncedFiles rule={rule} language={language} />
      </div>
      {rule.lastError && <Alert showIcon type="error" title={rule.lastError} />}
      {conflicts.count > 0 && (
        <Alert
          showIcon
          type="warning"
          title={
            text(
              `${conflicts.count} 个文件在服务器上另有内容，未被替换：`,
              `${countOf(conflicts.count, 'file')} not replaced, because the server has other content: `,
            ) + namesOf(conflicts, language)
          }
          action={
            <FieldRow>
              <Button
                size="small"
                loading={replacing.busy}
                onClick={() => replacing.run(() => sync(folderSync.replaceConflicts))}
              >
                {text('用本目录的版本替换', 'Replace with these files')}
              </Button>
              <Button size="small" loading={keeping.busy} onClick={() => keeping.run(keepServerFiles)}>
                {text('保留服务器上的版本', "Keep the server's")}
              </Button>
            </FieldRow>
          }
        />
      )}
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
          onClick={() => syncing.run(() => sync(folderSync.syncNow))}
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
