import { type ConnectionRowModel, keyUpdateHint } from '@renderer/connections/connection-row-model';
import { textIn } from '@renderer/language/pick-text';
import type { ProfileSummary } from '@shared/connections';
import { LOCAL_MACHINE_ID } from '@shared/machines';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Tag } from 'antd';

interface ConnectionTagsProps {
  profile: ProfileSummary;
  model: ConnectionRowModel;
  language: InterfaceLanguage;
}

export function ConnectionTags({ profile, model, language }: ConnectionTagsProps) {
  const text = textIn(language);
  const { kind, machineId, machineName, legacyKeychain } = profile;
  const kindLabel =
    kind === 'email'
      ? text('邮箱登录', 'Email')
      : kind === 'hosted-apikey'
        ? text('托管 API Key', 'Hosted API Key')
        : text('自托管', 'Self-hosted');
  return (
    <>
      {model.isActive && (
        <Tag color="green" lang="zh-CN">
          使用中
        </Tag>
      )}
      {kind === 'email' && profile.sessionExpired && (
        <Tag color="orange">{text('会话已过期', 'Session expired')}</Tag>
      )}
      {model.need === 'key' && (
        <Tooltip content={keyUpdateHint(profile, language)}>
          <Tag color="orange" data-legacy-keychain={legacyKeychain}>
            {legacyKeychain
              ? text('旧版凭据需更新', 'Legacy key update needed')
              : text('凭据需更新', 'Key update needed')}
          </Tag>
        </Tooltip>
      )}
      {kind === 'email' && profile.autoRelogin && (
        <Tooltip
          content={text(
            '已本地加密保存密码，会话过期后将自动重新登录',
            'Password encrypted locally for automatic re-login when session expires',
          )}
        >
          <Tag color="blue" data-auto-relogin="true">
            {text('过期自动重登', 'Auto re-login')}
          </Tag>
        </Tooltip>
      )}
      <Tag>{kindLabel}</Tag>
      {machineId && (
        <Tag>
          {machineId === LOCAL_MACHINE_ID ? text('本机', 'Local') : `SSH · ${machineName || machineId}`}
        </Tag>
      )}
      {profile.viaSshTunnel && <Tag data-ssh-tunnel="true">{text('SSH 隧道', 'SSH Tunnel')}</Tag>}
    </>
  );
}
