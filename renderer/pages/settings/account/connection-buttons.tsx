import type { BusyButtons } from '@renderer/components/actions/use-busy-buttons';
import type { ConnectionRowModel } from '@renderer/connections/connection-row-model';
import { textIn } from '@renderer/language/pick-text';
import type { ProfileKind, ProfileSummary } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Button, type ButtonProps } from 'antd';
import type { AccountAction, RowAction } from './use-account';

export interface ConnectionRowActions {
  formButtons: BusyButtons<AccountAction>;
  /** The busy state, with one group per connection. */
  rowButtons: BusyButtons<RowAction>;
  onClearSavedPassword: (profileId: string) => void;
  onDisconnectConnection: (profileId: string) => void;
  onImportLocal: () => void;
  onRemoveConnection: (profileId: string, kind: ProfileKind) => void;
  onStartReenterApiKey: (profile: ProfileSummary) => void;
  onStartRelogin: (email: string) => void;
  onSwitchConnection: (profileId: string) => void;
}

interface ConnectionButtonsProps extends ConnectionRowActions {
  profile: ProfileSummary;
  model: ConnectionRowModel;
  language: InterfaceLanguage;
}

/** Renders the actions available for a connection in its current state. */
export function ConnectionButtons({
  profile,
  model,
  language,
  formButtons,
  ...actions
}: ConnectionButtonsProps) {
  const text = textIn(language);
  const { id, kind, autoRelogin } = profile;
  const isEmail = kind === 'email';
  const busy = (action: RowAction): ButtonProps => ({
    size: 'small',
    ...actions.rowButtons.button(id, action),
  });

  const remove = (label: string) => (
    <Button
      {...busy('remove')}
      type="text"
      danger
      data-action={`remove-connection-${id}`}
      onClick={() => actions.onRemoveConnection(id, kind)}
    >
      {label}
    </Button>
  );
  const clearPassword = (label: string) => (
    <Tooltip
      content={text(
        '关闭过期自动重登并立即清除本地保存的加密密码',
        'Disable automatic re-login and delete the locally encrypted password',
      )}
    >
      <Button
        {...busy('clear-password')}
        data-action={`clear-password-${id}`}
        onClick={() => actions.onClearSavedPassword(id)}
      >
        {label}
      </Button>
    </Tooltip>
  );

  const switchButton = (
    <Button
      {...busy('switch')}
      data-action={`switch-connection-${id}`}
      onClick={() => actions.onSwitchConnection(id)}
    >
      {text('切换使用', 'Switch')}
    </Button>
  );

  const reenterKey = (
    <Button
      size="small"
      data-action={`reenter-apikey-${id}`}
      onClick={() => actions.onStartReenterApiKey(profile)}
    >
      {text('重新填写 Key', 'Re-enter Key')}
    </Button>
  );

  // The connection becomes active before the pages have reloaded, so keep the spinner until then.
  if (actions.rowButtons.button(id, 'switch').loading) return switchButton;
  if (model.isActive && isEmail) {
    return (
      <>
        {autoRelogin && clearPassword(text('关闭自动重登', 'Disable Auto Sign-in'))}
        {remove(text('退出登录', 'Sign Out'))}
      </>
    );
  }
  if (model.isActive) {
    return (
      <>
        {reenterKey}
        <span className="kx-card__actions" lang="zh-CN">
          <Button
            {...busy('disconnect')}
            data-action={`disconnect-connection-${id}`}
            onClick={() => actions.onDisconnectConnection(id)}
          >
            断开
          </Button>
          {remove('删除')}
        </span>
      </>
    );
  }
  if (model.need === 'key') {
    return (
      <>
        {reenterKey}
        {model.isReimportable && (
          <Button
            size="small"
            {...formButtons.button('form', 'import')}
            data-action={`reimport-config-${id}`}
            onClick={actions.onImportLocal}
          >
            {text('重新导入配置', 'Re-import Config')}
          </Button>
        )}
        {remove(text('删除', 'Delete'))}
      </>
    );
  }
  if (model.need === 'sign-in') {
    return (
      <span className="kx-card__actions" lang="zh-CN">
        <Button size="small" onClick={() => actions.onStartRelogin(model.displayName)}>
          重新登录
        </Button>
        {remove('移除')}
      </span>
    );
  }
  return (
    <>
      {switchButton}
      {isEmail && autoRelogin && clearPassword(text('清除密码', 'Clear Password'))}
      {remove(isEmail ? text('退出登录', 'Sign Out') : text('删除', 'Delete'))}
    </>
  );
}
