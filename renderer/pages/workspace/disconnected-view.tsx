import { useBusyButtons } from '@renderer/components/actions/use-busy-buttons';
import { pickText } from '@renderer/language/pick-text';
import type { WorkspacePageProps } from '@renderer/pages/page-props';
import type { InterfaceLanguage } from '@shared/preferences';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { Button } from 'antd';
import { connectionProblem } from './connection-problem';

interface DisconnectedViewProps
  extends Pick<
    WorkspacePageProps,
    'credentialsState' | 'onOpenActivity' | 'onOpenSettings' | 'onReloginEmail' | 'onRetryConnection'
  > {
  language: InterfaceLanguage;
}

/** Says why nothing is connected, and offers the way back. */
export function DisconnectedView({
  credentialsState,
  language,
  onOpenActivity,
  onOpenSettings,
  onReloginEmail,
  onRetryConnection,
}: DisconnectedViewProps) {
  const { title, text, button, reloginEmail, canRetry } = connectionProblem(credentialsState, language);
  const retry = useBusyButtons();
  const help = () => {
    if (canRetry) void retry.run('connection', 'retry', onRetryConnection);
    else if (reloginEmail) onReloginEmail(reloginEmail);
    else onOpenSettings();
  };
  return (
    <EmptyState
      className="kx-workspace__disconnected"
      illustration="network-error"
      title={title}
      description={text}
      action={
        <div className="kx-workspace__actions">
          <Button size="small" type="primary" {...retry.button('connection', 'retry')} onClick={help}>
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
