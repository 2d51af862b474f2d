import { Segmented } from '@renderer/components/controls/segmented';
import { connectionRowModel } from '@renderer/connections/connection-row-model';
import { textIn } from '@renderer/language/pick-text';
import type { WorkspacePageProps } from '@renderer/pages/page-props';
import type { DesktopPreferences, InterfaceLanguage, ThemePreference } from '@shared/preferences';
import { Popover } from '@ui-base/controls/floating/popover';
import { Button } from 'antd';
import { AccountAvatar } from './account-avatar';
import { accountSummary } from './account-summary';
import { ConnectionChoice } from './connection-choice';
import type { ConnectionActions } from './use-connection-actions';

export interface AccountButtonProps
  extends Pick<WorkspacePageProps, 'credentialsState' | 'preferences' | 'snapshot' | 'onOpenSettings'> {
  actions: ConnectionActions;
  isOpen: boolean;
  onOpenChange(isOpen: boolean): void;
  onUpdatePreferences(patch: Partial<DesktopPreferences>): void;
}

/** Opens the menu with who is connected, theme and language, and the saved connections. */
export function AccountButton({
  snapshot,
  credentialsState,
  preferences,
  actions,
  isOpen,
  onOpenChange,
  onOpenSettings,
  onUpdatePreferences,
}: AccountButtonProps) {
  const { language, theme } = preferences;
  const text = textIn(language);
  const { connected, mode } = snapshot;
  const { profiles } = credentialsState;
  const { name, subtitle } = accountSummary(snapshot, credentialsState, language);
  const label = text(`账号与连接：${name}`, `Account & Connections: ${name}`);
  const isApiKey = connected && mode === 'api-key';
  const closeAfter = async (action: Promise<boolean> | true) => {
    if (await action) onOpenChange(false);
  };

  const menu = (
    <section className="kx-toolbar-panel kx-account-menu" data-section="workspace-connection-switcher">
      <div className="kx-account-row">
        <AccountAvatar name={name} isApiKey={isApiKey} muted={!connected} />
        <span className="kx-account-row__lines">
          <b title={name}>{name}</b>
          <small title={subtitle}>{subtitle}</small>
        </span>
      </div>
      <div className="kx-account-menu__preferences">
        {text('外观', 'Theme')}
        <Segmented<ThemePreference>
          size="small"
          aria-label={text('外观', 'Theme')}
          value={theme}
          options={[
            { value: 'light', label: text('浅色', 'Light') },
            { value: 'dark', label: text('深色', 'Dark') },
            { value: 'system', label: text('自动', 'Auto') },
          ]}
          onChange={(next) => onUpdatePreferences({ theme: next })}
        />
        {text('语言', 'Language')}
        <Segmented<InterfaceLanguage>
          size="small"
          aria-label={text('语言', 'Language')}
          value={language}
          options={[
            { value: 'zh-CN', label: '中文' },
            { value: 'en-US', label: 'EN' },
          ]}
          onChange={(next) => onUpdatePreferences({ language: next })}
        />
      </div>
      {profiles.length > 0 && (
        <div className="kx-account-menu__connections">
          <h2 className="kx-toolbar-panel__heading">
            {text('切换连接', 'Switch Connection')}
            <span>{`${profiles.length} ${text('项', '')}`}</span>
          </h2>
          {profiles.map((profile) => {
            const model = connectionRowModel(profile, credentialsState, snapshot, language);
            return (
              <ConnectionChoice
                key={profile.id}
                profile={profile}
                model={model}
                switchingId={actions.switchingId}
                language={language}
                onChoose={() => closeAfter((connected && model.isActive) || actions.switchTo(profile.id))}
              />
            );
          })}
        </div>
      )}
      <footer className="kx-toolbar-panel__footer">
        <Button
          size="small"
          type="text"
          onClick={() => {
            onOpenChange(false);
            onOpenSettings();
          }}
        >
          {text('添加或管理连接', 'Manage Connections')}
        </Button>
        {connected && (
          <Button
            size="small"
            type="text"
            danger
            loading={actions.isDisconnecting}
            onClick={() => closeAfter(actions.disconnect())}
          >
            {text('断开当前连接', 'Disconnect')}
          </Button>
        )}
      </footer>
    </section>
  );

  return (
    <Popover
      trigger="click"
      placement="bottom"
      alignment="end"
      className="kx-toolbar-popover"
      ariaLabel={label}
      content={menu}
      open={isOpen}
      onOpenChange={onOpenChange}
    >
      <Button
        type="text"
        aria-label={label}
        data-action="workspace-account-menu"
        icon={<AccountAvatar compact name={name} isApiKey={isApiKey} muted={!connected} />}
      />
    </Popover>
  );
}
