/*
 * Picks the controls that fit the connection and puts the account menu after them in every state.
 * An e-mail connection with at least one library gets the breadcrumb, and an API key connection
 * gets the switcher. The switcher and the account menu receive the same actions object, so a
 * switch begun in one is known to the other.
 */
import './workspace-toolbar.css';
import { useNotices } from '@renderer/components/actions/notices';
import { pickText } from '@renderer/language/pick-text';
import type { WorkspacePageProps } from '@renderer/pages/page-props';
import { Tag } from 'antd';
import type { ConnectionActions } from './use-connection-actions';
import { WorkspaceAccountMenu } from './workspace-account-menu';
import { WorkspaceApiKeySwitcher } from './workspace-api-key-switcher';
import { WorkspaceScopeBreadcrumb } from './workspace-scope-breadcrumb';

interface WorkspaceToolbarProps
  extends Pick<
    WorkspacePageProps,
    'connecting' | 'credentialsState' | 'preferences' | 'snapshot' | 'onOpenSettings' | 'onUpdatePreferences'
  > {
  /**
   * Comes from a single useConnectionActions call further up. A second call would hold a
   * switchingId of its own, and the controls would no longer block each other.
   */
  actions: ConnectionActions;
  taskManagementOpen: boolean;
  onToggleTaskManagement(): void;
}

/** Shows where requests go, and lets the user change that. */
export function WorkspaceToolbar({
  snapshot,
  connecting,
  credentialsState,
  preferences,
  actions,
  taskManagementOpen,
  onToggleTaskManagement,
  onOpenSettings,
  onUpdatePreferences,
}: WorkspaceToolbarProps) {
  const { notifyFailure } = useNotices();
  // While a connection is being made, or when an e-mail connection has no libraries, none of the
  // conditions below holds and the account menu stands alone.
  const { connected, mode, libraries } = snapshot;
  const { language } = preferences;
  return (
    <>
      {connected && mode === 'email' && libraries.length > 0 && (
        <WorkspaceScopeBreadcrumb
          snapshot={snapshot}
          language={language}
          onSelectScope={actions.selectScope}
        />
      )}
      {connected && mode === 'api-key' && (
        <WorkspaceApiKeySwitcher
          snapshot={snapshot}
          credentialsState={credentialsState}
          language={language}
          actions={actions}
          onOpenSettings={onOpenSettings}
        />
      )}
      {!connected && !connecting && <Tag>{pickText(language, '未连接云端工作台', 'Disconnected')}</Tag>}
      <WorkspaceAccountMenu
        snapshot={snapshot}
        credentialsState={credentialsState}
        preferences={preferences}
        actions={actions}
        taskManagementOpen={taskManagementOpen}
        onToggleTaskManagement={onToggleTaskManagement}
        onOpenSettings={onOpenSettings}
        onUpdatePreferences={(patch) => notifyFailure(onUpdatePreferences(patch))}
      />
    </>
  );
}
