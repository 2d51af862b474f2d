import { pickText } from '@renderer/language/pick-text';
import type { WorkspaceSnapshot } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import { Console } from '@workspace-ui/modules/console/console';
import { FileBrowser } from '@workspace-ui/modules/file-browser/file-browser';
import type {
  FileBrowserHandle,
  FileBrowserProps,
} from '@workspace-ui/modules/file-browser/state/file-browser-props';
import { RequestNotices } from '@workspace-ui/notices/request-notices';
import { type RefObject, useMemo } from 'react';
import type { ImportDialogAction } from './import/import-action';
import { ImportResourcesMenu } from './import/import-resources-menu';
import { ResizableSplit } from './split/resizable-split';
import { scopeKeyOf } from './workspace-scope';

export interface WorkspaceBodyProps {
  browserRef: RefObject<FileBrowserHandle | null>;
  language: InterfaceLanguage;
  /** Aborts when requests would reach another connection or scope. */
  scopeSignal: AbortSignal;
  snapshot: WorkspaceSnapshot;
  uri: string | null;
  watchedFolderCount: number;
  /** The number of watched folders that need the user. */
  needsUserCount: number;
  onConnectAgent(): void;
  onEditingStateChange: FileBrowserProps['onEditingStateChange'];
  onImport(action: ImportDialogAction): void;
  onOpenScheduledTasks(): void;
  onOpenUri(uri: string): void;
  onUriChange(uri: string | null): void;
}

/**
 * The file browser beside the console. Give it the scope as its key, so that nothing of an earlier scope stays,
 * notices included.
 */
export function WorkspaceBody({
  browserRef,
  language,
  scopeSignal,
  snapshot,
  uri,
  watchedFolderCount,
  needsUserCount,
  onConnectAgent,
  onEditingStateChange,
  onImport,
  onOpenScheduledTasks,
  onOpenUri,
  onUriChange,
}: WorkspaceBodyProps) {
  const scopeKey = scopeKeyOf(snapshot);
  // The conversation still saves after the console has unmounted, which must not reach the next scope.
  const chatOptions = useMemo(() => ({ requestOptions: { signal: scopeSignal } }), [scopeSignal]);
  const commandOptions = useMemo(
    () => ({
      // A listing that fails on the way shows in the tree.
      onMoved: (from: string, to: string) => browserRef.current?.followMove(from, to).catch(() => {}),
    }),
    [browserRef],
  );
  return (
    <RequestNotices isolateRequests>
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
          renderImportResources={(trigger) => (
            <ImportResourcesMenu
              trigger={trigger}
              connectionMode={snapshot.mode}
              watchedFolderCount={watchedFolderCount}
              needsUserCount={needsUserCount}
              language={language}
              onSelect={onImport}
              onOpenScheduledTasks={onOpenScheduledTasks}
            />
          )}
          onConnectAgent={onConnectAgent}
          onEditingStateChange={onEditingStateChange}
          onUriChange={onUriChange}
        />
        <Console
          locale={language}
          scopeKey={scopeKey}
          defaultMode="command"
          chatOptions={chatOptions}
          commandOptions={commandOptions}
          onOpenUri={onOpenUri}
        />
      </ResizableSplit>
    </RequestNotices>
  );
}
