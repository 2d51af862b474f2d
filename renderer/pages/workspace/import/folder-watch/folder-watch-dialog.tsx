import './folder-watch-dialog.css';
import { activeRemoteMachine } from '@renderer/components/machines/machine-entry';
import { textIn } from '@renderer/language/pick-text';
import type { FolderSyncState } from '@shared/folder-sync';
import type { MachinesState } from '@shared/machines';
import type { ImportDialogProps } from '../import-dialog-props';
import { DialogFields } from '../import-frame';
import { AddFolderCard } from './add-folder-card';
import { FolderRuleCard } from './folder-rule-card';
import { OtherConnectionFolders } from './other-connection-folders';

export interface FolderWatchDialogProps extends Omit<ImportDialogProps, 'onClose'> {
  folderSyncState: FolderSyncState;
  machinesState: MachinesState;
}

/** Lists the watched folders of all machines, and adds folders of the active one. */
export function FolderWatchDialog({
  folderSyncState: { rules, otherRules = [] },
  machinesState,
  language,
  userId,
  onImported,
}: FolderWatchDialogProps) {
  const text = textIn(language);
  const remote = activeRemoteMachine(machinesState);
  const emptyText = remote
    ? text(
        `尚未配置远端 ${remote.name} 同步目录。输入远端路径后，变更将自动增量同步至 Quorindale。`,
        `No remote sync folders configured for ${remote.name} yet.`,
      )
    : text(
        '尚未配置本机监控目录。选择任意文档或项目目录后，改动会自动同步至 Quorindale。',
        'No local watched folders configured yet. Select any document or project folder to auto-sync changes to Quorindale.',
      );
  return (
    <DialogFields>
      <AddFolderCard
        key={remote?.id}
        machine={remote}
        rules={rules}
        language={language}
        userId={userId}
        onImported={onImported}
      />
      {rules.length === 0 && <p className="kx-import__hint kx-folder-watch__empty">{emptyText}</p>}
      {rules.map((rule) => (
        <FolderRuleCard key={rule.id} rule={rule} language={language} />
      ))}
      {otherRules.length > 0 && <OtherConnectionFolders rules={otherRules} language={language} />}
    </DialogFields>
  );
}
