import { Card } from '@renderer/components/cards/card';
import { textIn } from '@renderer/language/pick-text';
import { Tag } from 'antd';
import { ConnectionRow, type ConnectionsListProps } from './connection-row';

export function ConnectionsList(props: ConnectionsListProps) {
  const { language, credentialsState, snapshot, activeRemoteName } = props;
  const { profiles, encryptionAvailable } = credentialsState;
  const text = textIn(language);
  const keepsSecrets = profiles.some(({ kind, autoRelogin }) => kind !== 'email' || autoRelogin);
  return (
    <Card
      data-section="connections-list"
      title={text('全部连接', 'All Connections')}
      tags={
        <>
          {profiles.length > 0 && <Tag>{profiles.length}</Tag>}
          {activeRemoteName && <Tag color="blue">SSH · {activeRemoteName}</Tag>}
        </>
      }
      actions={
        <>
          {keepsSecrets &&
            (encryptionAvailable
              ? text('凭据已本地加密存储（0600 权限）', 'Credentials encrypted locally (0600)')
              : text('本地受限权限保存', 'Stored locally with restricted permissions'))}
          {snapshot.connected ? (
            <Tag color="green" lang="zh-CN">
              在线 · 已连接
            </Tag>
          ) : (
            <Tag lang="zh-CN">未连接</Tag>
          )}
        </>
      }
    >
      {profiles.length === 0 && (
        <p className="kx-card-empty" lang="zh-CN">
          尚未添加任何连接，可通过右上角邮箱登录或添加 API Key。
        </p>
      )}
      {profiles.map((profile) => (
        <ConnectionRow key={profile.id} profile={profile} {...props} />
      ))}
    </Card>
  );
}
