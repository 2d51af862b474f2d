import { pickText } from '@renderer/language/pick-text';
import type { WorkspaceSnapshot } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import { Console } from '@workspace-ui/modules/console/console';
import { FileBrowser } from '@workspace-ui/modules/file-browser/file-browser';
import type { FileBrowserHandle } from '@workspace-ui/modules/file-browser/file-browser-props';
import { QuorindaleProvider } from '@workspace-ui/provider/quorindale-provider';
import type { Ref } from 'react';
import { proxyFetch } from './server-requests/proxy-requests';
import { ResizableSplit } from './split/resizable-split';
import { scopeKeyOf } from './workspace-scope';

export interface WorkspaceBodyProps {
  browserRef: Ref<FileBrowserHandle>;
  language: InterfaceLanguage;
  snapshot: WorkspaceSnapshot;
  uri: string | null;
  onOpenUri(uri: string): void;
  onUriChange(uri: string | null): void;
}

/** The file browser beside the console, for one scope. */
export function WorkspaceBody({
  browserRef,
  language,
  snapshot,
  uri,
  onOpenUri,
  onUriChange,
}: WorkspaceBodyProps) {
  const { mode, selection } = snapshot;
  const scopeKey = scopeKeyOf(snapshot);
  return (
    <QuorindaleProvider
      key={scopeKey}
      baseURL=""
      fetch={proxyFetch}
      accountId={selection?.spaceId}
      userId={selection?.userId}
      resourceId={mode === 'email' ? selection?.libraryId : undefined}
      userRootMode="current"
    >
      <ResizableSplit
        label={pickText(language, '调整助手面板宽度', 'Resize assistant panel width')}
        storageKey="kx-desktop.layout.assistantWidth.v1"
        initialWidth={396}
        minWidth={300}
        maxWidth={760}
        minFlexibleWidth={480}
      >
        <FileBrowser
          ref={browserRef}
          locale={language}
          uri={uri}
          revealInitialUri
          onUriChange={onUriChange}
        />
        <Console locale={language} scopeKey={scopeKey} defaultMode="command" onOpenUri={onOpenUri} />
      </ResizableSplit>
    </QuorindaleProvider>
  );
}
