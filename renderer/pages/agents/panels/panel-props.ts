import type { ListView } from '@renderer/pages/agents/hub-view';
import type { AssetBatch } from '@renderer/pages/agents/use-batches';
import type { InterfaceLanguage } from '@shared/preferences';

/** The props shared by all panels. */
export interface PanelProps {
  language: InterfaceLanguage;
  agentName: string;
  isRemote: boolean;
  isLoading: boolean;
  /** True while the list can't be read, at least in part, so that it may be old. */
  isUnread: boolean;
  view: ListView;
  batch: AssetBatch;
  isSyncing: (id: string) => boolean;
  onChangeView: (change: Partial<ListView>) => void;
  onBatchSync: (ids: string[]) => void;
  /** `overwrite` replaces a text that wasn't sent from here. */
  onSync: (id: string, overwrite?: boolean) => void;
}
