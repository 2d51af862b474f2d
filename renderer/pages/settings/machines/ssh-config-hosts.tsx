import { Card, CardRow } from '@renderer/components/cards/card';
import { sshAddress } from '@renderer/components/machines/ssh-address';
import type { MachinesState } from '@shared/machines';
import { Button, Tag } from 'antd';
import { importGroup, type Machines } from './use-machines';

const SHOWN_HOSTS = 12;

/** Offers the hosts from the ssh configuration for one-click import. */
export function SshConfigHosts({
  machinesState: { machines, sshConfigHosts },
  buttons,
  onAddHost,
}: Machines & { machinesState: MachinesState }) {
  if (sshConfigHosts.length === 0) return null;
  return (
    <Card
      data-section="ssh-config-import"
      title="从 ~/.ssh/config 发现的主机"
      note={
        sshConfigHosts.length > SHOWN_HOSTS
          ? `显示前 ${SHOWN_HOSTS} 台；其他别名（包括 Include 文件中的）可在「添加远端机器」中直接输入`
          : '未列出的别名（包括 Include 文件中的）可在「添加远端机器」中直接输入'
      }
      actions={<Tag>{sshConfigHosts.length} 台</Tag>}
    >
      {sshConfigHosts.slice(0, SHOWN_HOSTS).map((host) => {
        const { alias, hostName, port, user } = host;
        const isAdded = machines.some((machine) => machine.host === alias);
        return (
          <CardRow
            key={alias}
            title={alias}
            tags={isAdded && <Tag color="green">已添加</Tag>}
            note={<code>{sshAddress({ host: hostName || alias, port, user })}</code>}
            actions={
              !isAdded && (
                <Button
                  size="small"
                  {...buttons.button(importGroup(alias), 'add')}
                  data-action={`import-ssh-${alias}`}
                  onClick={() => onAddHost(host)}
                >
                  添加
                </Button>
              )
            }
          />
        );
      })}
    </Card>
  );
}
