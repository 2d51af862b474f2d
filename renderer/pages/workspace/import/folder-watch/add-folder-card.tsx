import { useNotices } from '@renderer/components/actions/notices';
import { FolderIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import { RendererTelemetry } from '@renderer/platform/telemetry/renderer-telemetry';
import type { FolderSyncRuleView } from '@shared/folder-sync';
import { LOCAL_MACHINE_ID, type RemoteMachine } from '@shared/machines';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { Button, Input, Tag } from 'antd';
import { useState } from 'react';
import { personalResourcesRoot, SHARED_RESOURCES_ROOT } from '../flow/resource-roots';
import { useImportRequest } from '../flow/use-import-request';
import type { ImportDialogProps } from '../import-dialog-props';
import { FieldRow } from '../import-frame';
import { SaveToDirectoryPicker } from '../target/save-to-directory-picker';
import { settleTarget } from './settle-target';
import { suggestTarget } from './suggest-target';

interface AddFolderCardProps extends Omit<ImportDialogProps, 'onClose'> {
  /** The active SSH machine. Absent for this computer. */
  machine?: Pick<RemoteMachine, 'id' | 'name'>;
  rules: readonly FolderSyncRuleView[];
}

export function AddFolderCard({ machine, rules, language, userId, onImported }: AddFolderCardProps) {
  const text = textIn(language);
  const { toast } = useNotices();
  const client = useClientOrDefault();
  const [path, setPath] = useState('');
  const [target, setTarget] = useState({ uri: SHARED_RESOURCES_ROOT, isExact: false });
  const name = machine?.name;
  const place = { root: target.uri, path, machineId: machine?.id ?? LOCAL_MACHINE_ID };
  const targetUri = target.isExact ? target.uri : suggestTarget(place, rules);
  const failure = text('添加目录监控失败', 'Failed to add folder watch');
  const picking = useImportRequest(failure);
  const adding = useImportRequest(failure);
  const isRemote = name !== undefined;
  const texts = isRemote
    ? {
        title: text(`新增远端同步目录（${name}）`, `Add Remote Sync Folder (${name})`),
        tag: `SSH · ${name}`,
        placeholder: text(
          `输入远端 ${name} 上的目录路径，如 ~/docs`,
          `Enter directory path on ${name}, e.g. ~/docs`,
        ),
        noPath: text(`请先输入远端 ${name} 上的目录路径`, `Please enter a directory path on ${name} first`),
        added: text(`已开启远端 ${name} 目录同步`, `Remote folder sync enabled for ${name}`),
      }
    : {
        title: text('新增本机监控目录', 'Add Local Watched Folder'),
        tag: text('文件变更自动增量同步', 'Auto incremental sync on change'),
        placeholder: text(
          '点击右侧按钮选择本机文件夹…',
          'Click the button on the right to choose a local folder…',
        ),
        noPath: text('请先选择一个本机目录', 'Please select a local folder first'),
        added: text('已开启本地目录监控与自动同步', 'Local folder watch and auto-sync enabled'),
      };

  function chooseTarget(uri: string): void {
    // A change of scope keeps the suggested name. Choosing the root above a suggestion means the root itself.
    const isRoot = uri === SHARED_RESOURCES_ROOT || uri === personalResourcesRoot(userId);
    setTarget({ uri, isExact: !isRoot || (targetUri !== uri && targetUri.startsWith(uri)) });
  }

  async function pickFolder(): Promise<void> {
    const { canceled, localPath } = await DesktopApi.folderSync.pickFolder();
    if (!canceled && localPath) setPath(localPath);
  }

  async function add(): Promise<void> {
    const localPath = path.trim();
    if (!localPath) return toast('warning', texts.noPath);
    const isNewDirectory = targetUri !== target.uri && !rules.some((rule) => rule.targetUri === targetUri);
    const settledUri = isNewDirectory ? await settleTarget(client, place, rules, language) : targetUri;
    if (settledUri === undefined) return;
    const { ok, error } = await DesktopApi.folderSync.addRule({
      localPath,
      syncImmediately: true,
      targetUri: settledUri,
    });
    if (!ok) throw new Error(error);
    RendererTelemetry.track('folder_watch_added', { outcome: 'success' });
    toast('success', texts.added);
    // The user may have entered the next folder meanwhile.
    setPath((current) => (current === path ? '' : current));
    setTarget((current) => ({ ...current, isExact: false }));
    onImported(settledUri);
  }

  return (
    <section className="kx-import__box kx-folder-watch">
      <FieldRow>
        <b className="kx-import__line">{texts.title}</b>
        <Tag color="cyan">{texts.tag}</Tag>
      </FieldRow>
      <FieldRow>
        <Input
          aria-label={texts.title}
          placeholder={texts.placeholder}
          title={isRemote ? undefined : path || text('尚未选择本机目录', 'No local folder selected yet')}
          spellCheck={false}
          readOnly={!isRemote}
          value={path}
          onChange={(event) => setPath(event.target.value)}
        />
        {!isRemote && (
          <Button
            icon={<FolderIcon size={16} />}
            loading={picking.busy}
            onClick={() => picking.run(pickFolder)}
          >
            {text('选择本机目录', 'Select Folder')}
          </Button>
        )}
      </FieldRow>
      <SaveToDirectoryPicker
        label={text(
          '同步到 Quorindale 目录（默认共享目录，可切个人目录）',
          'Sync to Quorindale directory (Shared by default; switchable to Personal)',
        )}
        value={targetUri}
        userId={userId}
        language={language}
        onChange={chooseTarget}
      />
      <footer>
        <Button type="primary" disabled={!path} loading={adding.busy} onClick={() => adding.run(add)}>
          {text('添加并开始自动同步', 'Add & Start Auto-Sync')}
        </Button>
      </footer>
    </section>
  );
}
