import './asset-detail.css';
import { CopyIcon, FolderIcon } from '@renderer/components/icons/line-icons';
import { pickText } from '@renderer/language/pick-text';
import { SyncStateWord } from '@renderer/pages/agents/panels/sync/sync-state-word';
import { SyncButton } from '@renderer/pages/agents/sync-button';
import type { InterfaceLanguage } from '@shared/preferences';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { Button, Tag } from 'antd';
import type { ReactNode } from 'react';
import type { Asset } from './asset';
import { type ReadContent, useContent } from './use-content';

export interface AssetDetailTexts {
  open: string;
  syncAgain: string;
  reading: string;
}

export interface AssetDetailProps {
  language: InterfaceLanguage;
  texts: AssetDetailTexts;
  asset: Asset;
  isRemote: boolean;
  isSyncing: boolean;
  isBatchRunning: boolean;
  knownContents: Map<string, string>;
  onRead: ReadContent;
  onOpen: (location: string) => void;
  onCopyPath: (path: string) => void;
  onSync: (id: string, overwrite: boolean) => void;
  /** Rendered below the content. */
  children?: ReactNode;
}

/** Shows the content and actions of one file or skill. */
export function AssetDetail({ language, texts, asset, isRemote, ...props }: AssetDetailProps) {
  const { id, title, category, state, sync, source, location } = asset;
  const content = useContent(asset, props.knownContents, props.onRead);
  return (
    <article className="kx-asset-detail">
      <header>
        <div>
          <h2>{title}</h2>
          {category && <Tag>{category}</Tag>}
          <SyncStateWord state={state} />
        </div>
        <p>
          {isRemote
            ? pickText(language, '远端来源：', 'Remote source: ')
            : pickText(language, '本地来源：', 'Local source: ')}
          <code>{source}</code>
        </p>
        {(state.hint ?? state.rest) && <p>{state.hint ?? state.rest}</p>}
        <div>
          {isRemote ? (
            <Button icon={<CopyIcon size={16} />} onClick={() => props.onCopyPath(location)}>
              {pickText(language, '复制路径', 'Copy Path')}
            </Button>
          ) : (
            <Button icon={<FolderIcon size={16} />} onClick={() => props.onOpen(location)}>
              {texts.open}
            </Button>
          )}
          <SyncButton
            type="primary"
            loading={props.isSyncing}
            disabled={props.isBatchRunning || sync === 'impossible'}
            onClick={() => props.onSync(id, sync === 'overwrite')}
          >
            {state.tone === 'synced' || sync === 'overwrite'
              ? texts.syncAgain
              : pickText(language, '同步到 Quorindale', 'Sync to Quorindale')}
          </SyncButton>
        </div>
      </header>
      {content === undefined ? <LoadingNote text={texts.reading} /> : <pre>{content}</pre>}
      {props.children}
    </article>
  );
}
