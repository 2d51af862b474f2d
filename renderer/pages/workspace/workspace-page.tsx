import './workspace-page.css';
import { pickText, textIn } from '@renderer/language/pick-text';
import type { WorkspacePageProps } from '@renderer/pages/page-props';
import { TopbarSlot } from '@renderer/shell/topbar-slot';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import type { FileBrowserHandle } from '@workspace-ui/modules/file-browser/file-browser-props';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { Button } from 'antd';
import { useCallback, useEffect, useRef, useState } from 'react';
import { loadWorkspaceBody } from '../load-pages';
import { BackgroundBatches } from './background-batches';
import { connectionProblem } from './connection-problem';

/** The first page: the server's files beside the console, or the reason why nothing is connected. */
export function WorkspacePage(props: WorkspacePageProps) {
  const { active, connecting, pendingOpenUri, snapshot, workspaceLabel, onConsumePendingOpenUri } = props;
  const { language } = props.preferences;
  const text = textIn(language);
  const [uri, setUri] = useState<string | null>(null);
  const browserRef = useRef<FileBrowserHandle>(null);
  const { connected } = snapshot;

  // A mounted browser asks about unsaved text first, and reports the URI once it has moved.
  const openResource = useCallback((next: string) => {
    if (browserRef.current) browserRef.current.openResource(next);
    else setUri(next);
  }, []);

  useEffect(() => {
    if (!active || !pendingOpenUri) return;
    if (connected) openResource(pendingOpenUri.uri);
    onConsumePendingOpenUri();
  }, [active, connected, pendingOpenUri, openResource, onConsumePendingOpenUri]);

  const state = connected
    ? text('已连接', 'Connected')
    : connecting
      ? text('正在连接…', 'Connecting…')
      : text('未连接云端工作台', 'Disconnected');
  return (
    <>
      <TopbarSlot active={active} dragRegion="workspace-topbar">
        <b className="kx-workspace__label">{connected && workspaceLabel}</b>
        <span className="kx-workspace__state" data-connected={connected || undefined}>
          {state}
        </span>
      </TopbarSlot>
      {connected ? (
        <LazyComponent
          load={loadWorkspaceBody}
          fallback={<LoadingNote />}
          contentProps={{ browserRef, language, snapshot, uri, onOpenUri: openResource, onUriChange: setUri }}
        />
      ) : (
        <div className="kx-workspace__body">
          {connecting ? <LoadingNote text={state} /> : <Disconnected {...props} />}
        </div>
      )}
      <BackgroundBatches {...props} />
    </>
  );
}

function Disconnected({
  credentialsState,
  preferences: { language },
  onOpenActivity,
  onOpenSettings,
  onReloginEmail,
}: WorkspacePageProps) {
  const { title, text, button, reloginEmail } = connectionProblem(credentialsState, language);
  const help = () => (reloginEmail ? onReloginEmail(reloginEmail) : onOpenSettings());
  return (
    <EmptyState
      illustration="network-error"
      title={title}
      description={text}
      action={
        <div className="kx-workspace__actions">
          <Button size="small" type="primary" onClick={help}>
            {button}
          </Button>
          <Button size="small" onClick={onOpenActivity}>
            {pickText(language, '查看运行动态', 'View Activity')}
          </Button>
        </div>
      }
    />
  );
}
