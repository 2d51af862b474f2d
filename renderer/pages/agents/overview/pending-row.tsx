import type { PendingItem } from '@renderer/agent-model/pending-assets';
import { AgentAvatar } from '@renderer/components/icons/agent-avatar';
import { TurningRefreshIcon } from '@renderer/components/icons/turning-refresh-icon';
import { pickText } from '@renderer/language/pick-text';
import { SyncButton } from '@renderer/pages/agents/sync-button';
import { collapseWhiteSpace } from '@shared/collapse-white-space';
import type { InterfaceLanguage } from '@shared/preferences';
import { Checkbox, Tag } from 'antd';
import { memo } from 'react';

export interface PendingRowActions {
  onTick: (key: string, isTicked: boolean) => void;
  onSync: (item: PendingItem) => void;
}

interface PendingRowProps {
  language: InterfaceLanguage;
  item: PendingItem;
  updated: string;
  isTicked: boolean;
  isSyncing: boolean;
  isBatchBusy: boolean;
  actions: PendingRowActions;
}

export const PendingRow = memo(function PendingRow({ language, item, actions, ...props }: PendingRowProps) {
  const title = collapseWhiteSpace(item.title);
  return (
    <li>
      <Checkbox
        aria-label={title}
        checked={props.isTicked}
        disabled={props.isBatchBusy}
        onChange={({ target }) => actions.onTick(item.key, target.checked)}
      />
      <span className="kx-pending-row__agent">
        <AgentAvatar agentId={item.agentId} name={item.agentName} size={20} showTooltip={false} />
        <span title={item.agentName}>{item.agentName}</span>
      </span>
      <span className="kx-pending-row__text">
        <span title={title}>{title}</span>
        <small>
          {collapseWhiteSpace(item.subtitle)}
          {props.updated && (
            <>
              {' · '}
              <time lang="zh-CN">{props.updated}</time>
            </>
          )}
        </small>
      </span>
      <Tag color={item.kind === 'exclusive' ? 'purple' : 'blue'}>{item.badgeLabel}</Tag>
      <SyncButton
        size="small"
        icon={<TurningRefreshIcon isTurning={props.isSyncing} />}
        disabled={props.isSyncing || props.isBatchBusy}
        onClick={() => actions.onSync(item)}
      >
        {pickText(language, '同步', 'Sync')}
      </SyncButton>
    </li>
  );
});
