/*
 * Shows the state of the connection in the top bar and one of three bodies below: a notice when
 * connected, a loading note while connecting, and otherwise the problem with a button that helps.
 * Both places check `connected` before `connecting`, so they can't contradict each other. An
 * address that should be opened is only displayed, and the background batches are rendered in
 * every state.
 */
import './workspace-page.css';
import { pickText, textIn } from '@renderer/language/pick-text';
import type { WorkspacePageProps } from '@renderer/page-props';
import { TopbarSlot } from '@renderer/shell/topbar-slot';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { LoadingNote } from '@workspace-ui/components/primitives/loading-note';
import { Button } from 'antd';
import { useEffect, useState } from 'react';
import { BackgroundBatches } from './background-batches';
import { connectionProblem } from './connection-problem';

/** Where requests go. The server's files can't be browsed here yet. */
export function WorkspacePage(props: WorkspacePageProps) {
  const { active, connecting, pendingOpenUri, snapshot, workspaceLabel, onConsumePendingOpenUri } = props;
  const text = textIn(props.preferences.language);
  // Holds the address after the pending one has been reported as consumed, so that the notice can
  // go on showing it.
  const [askedUri, setAskedUri] = useState<string>();
  const { connected, baseUrl } = snapshot;

  useEffect(() => {
    // An inactive page leaves the address pending. The effect runs again when `active` changes and
    // takes it over then.
    if (!active || !pendingOpenUri) return;
    // Only the connected body shows an address, so without a connection none is kept and an
    // earlier one is cleared. The pending one is reported as consumed either way.
    setAskedUri(connected ? pendingOpenUri.uri : undefined);
    onConsumePendingOpenUri();
  }, [active, connected, pendingOpenUri, onConsumePendingOpenUri]);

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
      <div className="kx-workspace__body">
        {connected ? (
          <EmptyState
            illustration="folder"
            title={text('这个版本还不能浏览文件', 'This version cannot browse files yet')}
            description={
              askedUri ? (
                <>
                  {text('要打开的地址：', 'Asked to open: ')}
                  <code>{askedUri}</code>
                </>
              ) : (
                baseUrl && (
                  <>
                    {text('请求发往 ', 'Requests go to ')}
                    <code>{baseUrl}</code>
                  </>
                )
              )
            }
            action={
              <Button size="small" onClick={props.onOpenActivity}>
                {text('查看运行动态', 'View Activity')}
              </Button>
            }
          />
        ) : connecting ? (
          <LoadingNote text={state} />
        ) : (
          <Disconnected {...props} />
        )}
      </div>
      <BackgroundBatches {...props} />
    </>
  );
}

/**
 * Used when there is neither a connection nor an attempt at one. `connectionProblem` derives the
 * texts and the button's label from the credentials and the language.
 */
function Disconnected({
  credentialsState,
  preferences: { language },
  onOpenActivity,
  onOpenSettings,
  onReloginEmail,
}: WorkspacePageProps) {
  const { title, text, button, reloginEmail } = connectionProblem(credentialsState, language);
  // The label and this action come from the same result and have to match: with an email address
  // the button starts a new sign-in for it, and without one it opens the settings.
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
