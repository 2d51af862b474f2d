import './activity-top-bar.css';
import { FolderIcon, SortAscendingIcon, SortDescendingIcon } from '@renderer/components/icons/line-icons';
import { TurningRefreshIcon } from '@renderer/components/icons/turning-refresh-icon';
import { MachineSwitcher } from '@renderer/components/machines/machine-switcher';
import { pickText } from '@renderer/language/pick-text';
import type { TurnOrder } from '@renderer/pages/activity/lanes/turn-order';
import type { ActivityPageProps } from '@renderer/pages/page-props';
import { TopbarSlot } from '@renderer/shell/topbar-slot';
import { Button } from 'antd';
import type { CSSProperties, WheelEvent } from 'react';
import { AgentFilterSelect } from './agent-filter-select';
import { SessionChip } from './session-chip';
import { recentSessionChips } from './session-chips';
import { sessionDirHint } from './session-dir';
import { ToolbarButton } from './toolbar-button';
import { turnOrderCopy } from './turn-order-copy';

export interface ActivityTopBarProps
  extends Omit<
    ActivityPageProps,
    'detail' | 'onAutoRefresh' | 'onRefresh' | 'onSelectAgentFilter' | 'onSelectSession' | 'workspaceLabel'
  > {
  kxSessionUri?: string;
  turnOrder: TurnOrder;
  onRefresh: () => void;
  onSelectAgentFilter?: (agentId: string) => void;
  onSelectSession: (sessionId: string) => void;
  onToggleTurnOrder?: () => void;
}

const CHIPS = 5;

/** The Activity page's toolbar: agent filter, session selection and turn order. */
export function ActivityTopBar(props: ActivityTopBarProps) {
  const { copy, language, loading, onOpenKxSessionDir, onSelectAgentFilter, onToggleTurnOrder } = props;
  const { selectedSessionId, turnOrder } = props;
  const chips = recentSessionChips(props.sessions, selectedSessionId, CHIPS);
  const directory = sessionDirHint(props, language);
  return (
    <TopbarSlot active={props.active} dragRegion="activity-topbar">
      <MachineSwitcher
        machinesState={props.machinesState}
        onSwitchMachine={props.onSwitchMachine}
        onOpenRemoteSettings={props.onOpenRemoteSettings}
      />
      {onSelectAgentFilter && <AgentFilterSelect {...props} onSelectAgentFilter={onSelectAgentFilter} />}
      <span className="kx-session-chips__label">{pickText(language, '最近会话', 'Recent Sessions')}</span>
      <div
        className="kx-session-chips"
        style={{ '--kx-chips': chips.length } as CSSProperties}
        onWheel={scrollSideways}
      >
        {chips.map((session) => (
          <SessionChip
            key={session.id}
            session={session}
            isActive={session.id === selectedSessionId}
            onSelect={() => props.onSelectSession(session.id)}
          />
        ))}
      </div>
      {onToggleTurnOrder && (
        <ToolbarButton
          {...turnOrderCopy(turnOrder, language)}
          icon={
            turnOrder === 'newest-first' ? <SortDescendingIcon size={14} /> : <SortAscendingIcon size={14} />
          }
          onClick={onToggleTurnOrder}
        />
      )}
      <ToolbarButton
        label={pickText(language, 'KX Session 目录', 'KX Session Dir')}
        tooltip={directory.tooltip}
        icon={<FolderIcon size={14} />}
        disabled={!directory.uri}
        onClick={() => directory.uri && onOpenKxSessionDir(directory.uri)}
      />
      <Button
        size="small"
        icon={<TurningRefreshIcon isTurning={loading} />}
        aria-busy={loading}
        // Stays clickable while spinning: a new scan supersedes one that is waiting for a server.
        onClick={props.onRefresh}
      >
        {copy.refresh}
      </Button>
    </TopbarSlot>
  );
}

/** Converts vertical wheel movement into horizontal scrolling. */
function scrollSideways({ currentTarget, deltaX, deltaY }: WheelEvent): void {
  if (!deltaX) currentTarget.scrollLeft += deltaY;
}
