import { Card } from '@renderer/components/cards/card';
import { isConfigImported } from '@renderer/connections/detected-config';
import { textIn } from '@renderer/language/pick-text';
import type { DetectedLocalConfig, ProfileSummary } from '@shared/connections';
import { LOCAL_MACHINE_ID } from '@shared/machines';
import type { InterfaceLanguage } from '@shared/preferences';
import { Button, Tag } from 'antd';

interface DetectedConfigCardProps {
  config: DetectedLocalConfig;
  profiles: ProfileSummary[];
  language: InterfaceLanguage;
  button: { loading: boolean; disabled: boolean };
  onImportLocal: () => void;
}

/** Offers to import the connection that the active machine's command line uses. */
export function DetectedConfigCard({
  config,
  profiles,
  language,
  button,
  onImportLocal,
}: DetectedConfigCardProps) {
  const text = textIn(language);
  const { baseUrl, machineId, machineName, remoteOriginalUrl, sourceLabel } = config;
  const isRemote = machineId !== LOCAL_MACHINE_ID;
  const isImported = isConfigImported(config, profiles);
  const way = !remoteOriginalUrl
    ? text(`（${baseUrl}）`, ` (${baseUrl})`)
    : remoteOriginalUrl === baseUrl
      ? text(`（${baseUrl}，将通过 SSH 隧道连接）`, ` (${baseUrl}, via SSH tunnel)`)
      : text(
          `（将连接 ${baseUrl}，远端原配置 ${remoteOriginalUrl}）`,
          ` (will connect to ${baseUrl}, remote ${remoteOriginalUrl})`,
        );
  return (
    <Card
      title={
        isRemote
          ? text(`迁移远端配置（${machineName}）`, `Import Remote Config (${machineName})`)
          : text('迁移本机历史配置', 'Import Local Configuration')
      }
      tags={
        <>
          {isRemote && <Tag color="blue">SSH</Tag>}
          {isImported && <Tag color="green">{text('已导入', 'Imported')}</Tag>}
        </>
      }
      note={text('检测到 ', 'Detected ') + sourceLabel + way}
      actions={
        <Button {...button} data-action="settings-import-local" onClick={onImportLocal}>
          {isImported
            ? text('重新导入并切换', 'Re-import & Switch')
            : text('一键导入并验证', 'Import & Verify')}
        </Button>
      }
    />
  );
}
