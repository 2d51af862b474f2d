import './asset-row.css';
import { formatAssetSize } from '@renderer/agent-model/asset-text';
import { SyncStateWord } from '@renderer/pages/agents/panels/sync/sync-state-word';
import { collapseWhiteSpace } from '@shared/collapse-white-space';
import { Checkbox, Tag } from 'antd';
import { memo, type ReactNode } from 'react';
import type { Asset } from './asset';

export interface AssetActions {
  onTick: (id: string, isTicked: boolean) => void;
  onSelect: (id: string) => void;
}

interface AssetRowProps {
  asset: Asset;
  updated: string;
  isExclusive: boolean;
  isSelected: boolean;
  isTicked: boolean;
  isBatchRunning: boolean;
  batchTag: ReactNode;
  actions: AssetActions;
}

export const AssetRow = memo(function AssetRow({ asset, actions, ...props }: AssetRowProps) {
  const { id, title, preview, badge, sizeBytes, state, sync } = asset;
  return (
    <li className="kx-asset-row" data-selected={props.isSelected || undefined}>
      <Checkbox
        aria-label={title}
        checked={props.isTicked}
        disabled={props.isBatchRunning || sync === 'impossible'}
        onChange={({ target }) => actions.onTick(id, target.checked)}
      />
      <button
        type="button"
        className="kx-asset-row__main"
        aria-current={props.isSelected || undefined}
        onClick={() => actions.onSelect(id)}
      >
        <span className="kx-asset-row__head">
          <span title={title}>{title}</span>
          {props.batchTag}
          <SyncStateWord state={state} />
        </span>
        <small>{collapseWhiteSpace(preview)}</small>
        <small>
          {badge && <Tag color={props.isExclusive ? 'purple' : undefined}>{badge}</Tag>}
          {`${formatAssetSize(sizeBytes)} · `}
          <time lang="zh-CN">{props.updated}</time>
          {state.rest && ` · ${state.rest}`}
        </small>
      </button>
    </li>
  );
});
