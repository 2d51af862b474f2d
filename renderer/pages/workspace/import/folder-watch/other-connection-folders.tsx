import { useNotices } from '@renderer/components/actions/notices';
import { countOf } from '@renderer/language/count-of';
import { textIn } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { FolderSyncRuleView } from '@shared/folder-sync';
import type { InterfaceLanguage } from '@shared/preferences';
import { Button } from 'antd';
import { useImportRequest } from '../flow/use-import-request';
import { FieldRow } from '../import-frame';

interface OtherConnectionFoldersProps {
  rules: readonly FolderSyncRuleView[];
  language: InterfaceLanguage;
}

/** Lists the folders of other connections, which don't sync now, and lets the user move them to this one. */
export function OtherConnectionFolders({ rules, language }: OtherConnectionFoldersProps) {
  const text = textIn(language);
  return (
    <section className="kx-import__box kx-folder-watch">
      <b>
        {text(
          `${rules.length} 个目录属于其他连接或数据空间，目前不同步`,
          `Not synced now: ${countOf(rules.length, 'folder')} of another connection or space`,
        )}
      </b>
      {rules.map((rule) => (
        <OtherFolder key={rule.id} rule={rule} language={language} />
      ))}
    </section>
  );
}

function OtherFolder({ rule, language }: { rule: FolderSyncRuleView; language: InterfaceLanguage }) {
  const text = textIn(language);
  const { toast } = useNotices();
  const failure = text('无法移至当前连接', 'The folder could not be moved to this connection');
  const moving = useImportRequest(failure);

  async function takeOver(): Promise<void> {
    const { ok } = await DesktopApi.folderSync.takeOverRule(rule.id);
    if (!ok) throw new Error(failure);
    toast('success', text(`「${rule.folderName}」已移至当前连接`, `"${rule.folderName}" now syncs here`));
  }

  return (
    <FieldRow>
      <span className="kx-import__line kx-import__hint" title={rule.localPath}>
        {rule.localPath} → {rule.targetUri}
      </span>
      <Button size="small" loading={moving.busy} onClick={() => moving.run(takeOver)}>
        {text('改为同步到当前连接', 'Sync to this connection')}
      </Button>
    </FieldRow>
  );
}
