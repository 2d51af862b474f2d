import './agent-hub-top-bar.css';
import { TurningRefreshIcon } from '@renderer/components/icons/turning-refresh-icon';
import { MachineSwitcher, type MachineSwitcherProps } from '@renderer/components/machines/machine-switcher';
import { appCopyFor } from '@renderer/language/app-copy';
import { textIn } from '@renderer/language/pick-text';
import { StatusDot } from '@renderer/pages/agents/status-dot';
import { TopbarSlot } from '@renderer/shell/topbar-slot';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Button, Tag } from 'antd';

export interface AgentHubTopBarProps extends MachineSwitcherProps {
  active: boolean;
  language: InterfaceLanguage;
  installedCount: number;
  connectedCount: number;
  /** False until the machine's agents were read. */
  isKnown: boolean;
  workspaceLabel: string;
  isOnline: boolean;
  isRefreshing: boolean;
  onOpenSettings: () => void;
  onRefresh: () => void;
}

/** Shows the active machine and the server that its assets sync to. */
export function AgentHubTopBar({
  active,
  language,
  workspaceLabel,
  isOnline,
  ...props
}: AgentHubTopBarProps) {
  const { installedCount, connectedCount, isRefreshing } = props;
  const text = textIn(language);
  const target = isOnline
    ? {
        label: text(`同步至 ${workspaceLabel}`, `Sync to ${workspaceLabel}`),
        hint: text(
          `同步目标：${workspaceLabel}（点击管理连接）`,
          `Sync target: ${workspaceLabel} (click to manage)`,
        ),
      }
    : {
        label: text('未连接 Quorindale', 'Not Connected'),
        hint: text('尚未连接 Quorindale，点击前往连接', 'Not connected to Quorindale'),
      };
  return (
    <TopbarSlot active={active} dragRegion="agent-hub-topbar">
      <b className="kx-hub-bar__title">{appCopyFor(language).navAgentsTitle}</b>
      <Tag className="kx-hub-bar__summary">
        {props.isKnown
          ? text(
              `${installedCount} 已安装 · ${connectedCount} 已接入`,
              `${installedCount} installed · ${connectedCount} connected`,
            )
          : isRefreshing
            ? text('正在扫描…', 'Scanning…')
            : text('Agent 未知', 'Agents unknown')}
      </Tag>
      <MachineSwitcher
        machinesState={props.machinesState}
        onSwitchMachine={props.onSwitchMachine}
        onOpenRemoteSettings={props.onOpenRemoteSettings}
      />
      <Tooltip content={target.hint}>
        <button type="button" className="kx-hub-bar__target" onClick={props.onOpenSettings}>
          <StatusDot tone={isOnline ? 'green' : 'muted'} />
          <span>{target.label}</span>
        </button>
      </Tooltip>
      <Button
        className="kx-hub-bar__refresh"
        size="small"
        icon={<TurningRefreshIcon isTurning={isRefreshing} />}
        disabled={isRefreshing}
        onClick={props.onRefresh}
      >
        {text('重新扫描', 'Rescan')}
      </Button>
    </TopbarSlot>
  );
}
