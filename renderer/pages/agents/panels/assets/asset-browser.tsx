import './asset-browser.css';
import { toggleId } from '@renderer/agent-model/ticked-ids';
import { PanelHead } from '@renderer/pages/agents/panels/panel-head';
import type { PanelProps } from '@renderer/pages/agents/panels/panel-props';
import { relativeDateLabel } from '@renderer/pages/agents/panels/sessions/relative-date-label';
import type { StripTexts } from '@renderer/pages/agents/panels/sync/strip-texts';
import { syncItemStatusTag } from '@renderer/pages/agents/panels/sync/sync-item-status-tag';
import { UnreadList } from '@renderer/pages/agents/panels/unread-list';
import { useStableActions } from '@renderer/pages/agents/use-stable-actions';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { useNow } from '@ui-base/state/use-now';
import { type ReactNode, useMemo } from 'react';
import type { Asset } from './asset';
import { AssetDetail, type AssetDetailTexts } from './asset-detail';
import { listAssets } from './asset-list';
import { type AssetActions, AssetRow } from './asset-row';
import type { ReadContent } from './use-content';

/** The props shared by the file and skill panels. */
export interface AssetPanelProps extends PanelProps {
  /** Cached contents, valid until the file changes. */
  knownContents: Map<string, string>;
  onOpen: (location: string) => void;
  onCopyPath: (path: string) => void;
}

interface AssetBrowserProps extends AssetPanelProps {
  assets: Asset[];
  texts: AssetDetailTexts & { strip: StripTexts; batchTitle: string; scanning: string };
  isExclusive?: boolean;
  /** Shown when the list is empty. */
  empty: ReactNode;
  /** Shown below the selected item's content. */
  note?: ReactNode;
  onRead: ReadContent;
}

/** Lists files or skills beside the content of the selected one. */
export function AssetBrowser(props: AssetBrowserProps) {
  const { assets, texts, view, batch, isUnread, isExclusive = false, onChangeView } = props;
  const isScanning = props.isLoading && assets.length === 0;
  const { shown, selected, ...list } = useMemo(() => listAssets(assets, view), [assets, view]);
  const ticked = new Set(view.tickedIds);
  const now = useNow();
  const actions = useStableActions<AssetActions>({
    onTick: (id, isTicked) => onChangeView({ tickedIds: toggleId(view.tickedIds, id, isTicked) }),
    onSelect: (selectedId) => onChangeView({ selectedId }),
  });
  const rows = shown.map((asset) => (
    <AssetRow
      key={asset.id}
      {...{ asset, actions, isExclusive }}
      updated={relativeDateLabel(asset.updatedAt, now)}
      isSelected={asset === selected}
      isTicked={ticked.has(asset.id)}
      isBatchRunning={batch.isRunning}
      batchTag={syncItemStatusTag(batch.itemStates.get(asset.id), asset.state.tone === 'synced')}
    />
  ));
  return (
    <>
      <PanelHead {...props} {...list} texts={texts.strip} batchTitle={texts.batchTitle} />
      {isScanning ? (
        <LoadingNote text={texts.scanning} />
      ) : !selected ? (
        isUnread ? (
          <UnreadList language={props.language} />
        ) : (
          props.empty
        )
      ) : (
        <div className="kx-asset-browser">
          <ul className="kx-asset-list">{rows}</ul>
          <AssetDetail
            key={`${selected.id}:${selected.updatedAt}`}
            {...props}
            asset={selected}
            isSyncing={props.isSyncing(selected.id)}
            isBatchRunning={batch.isRunning}
          >
            {props.note}
          </AssetDetail>
        </div>
      )}
    </>
  );
}
