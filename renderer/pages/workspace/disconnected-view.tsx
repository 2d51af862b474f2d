import { pickText } from '@renderer/language/pick-text';
import type { WorkspacePageProps } from '@renderer/pages/page-props';
import type { InterfaceLanguage } from '@shared/preferences';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { Button } from 'antd';
import { connectionProblem } from './connection-problem';

interface DisconnectedViewProps
  extends Pick<
    WorkspacePageProps,
    'credentialsState' | 'onOpenActivity' | 'onOpenSettings' | 'onReloginEmail'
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
}: DisconnectedViewProps) {
  const { title, text, button, reloginEmail } = connectionProblem(credentialsState, language);
  const help = () => (reloginEmail ? onReloginEmail(reloginEmail) : onOpenSettings());
  return (
    <EmptyState
      className="kx-workspace__disconnected"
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
