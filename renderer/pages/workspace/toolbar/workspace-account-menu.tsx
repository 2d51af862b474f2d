/*
 * Lays out the buttons and owns the state that the two pop-ups share, which is the name of the
 * open one. popup derives an open flag and a change handler from that name for the API key card
 * and for the account menu. The card's name is built from the scope and the masked key, and serves
 * as its React key as well. A replaced key thus closes the card and discards the state it held.
 */
import { useNotices } from '@renderer/components/actions/notices';
import { BookIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import { startSettings } from '@renderer/platform/start-settings';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { HalvetIconIcon3 } from '@workspace-ui/icons/halvet/menu-icons';
import { Button } from 'antd';
import { useState } from 'react';
import { scopeKeyOf } from '../workspace-scope';
import { AccountButton, type AccountButtonProps } from './account-button';
import { ApiKeyButton } from './api-key-button';

/**
 * The open flag and its handler are left out because this component supplies them itself.
 */
interface WorkspaceAccountMenuProps extends Omit<AccountButtonProps, 'isOpen' | 'onOpenChange'> {
  taskManagementOpen: boolean;
  onToggleTaskManagement(): void;
}

/** The right end of the workspace's toolbar: task center, documentation, API key and account. */
export function WorkspaceAccountMenu({
  snapshot,
  credentialsState,
  preferences,
  actions,
  taskManagementOpen,
  onToggleTaskManagement,
  onOpenSettings,
  onUpdatePreferences,
}: WorkspaceAccountMenuProps) {
  const text = textIn(preferences.language);
  const { notifyFailure } = useNotices();
  const { documentationUrl } = startSettings.product;
  const documentation = text('帮助文档', 'Documentation');
  // A key that is replaced in the settings leaves the scope as it is.
  const profile = credentialsState.profiles.find(({ id }) => id === credentialsState.activeProfileId);
  // For a scope key 'S', replacing 'old***' by 'new***' changes the identity from 'S old***' to 'S
  // new***'. React then mounts a new ApiKeyButton, and a pop-up name still held from the old key
  // matches nothing. Without an active profile the text ends in 'undefined', which still works as
  // a name. A new key with the same mask in the same scope does not change the identity.
  const keyIdentity = `${scopeKeyOf(snapshot)} ${profile?.maskedApiKey}`;
  // One pop-up at most is open. The card of another key starts closed.
  const [openPopup, setOpenPopup] = useState<string>();
  const popup = (name: string) => ({
    isOpen: openPopup === name,
    // A pop-up may clear the state only while it is the open one. If the account menu opens first
    // and the card then reports that it closed, current is 'account' and stays so. The updater
    // form reads the latest value even when both reports come in one batch.
    onOpenChange: (isOpen: boolean) =>
      setOpenPopup((current) => (isOpen ? name : current === name ? undefined : current)),
  });
  const keyCard = popup(keyIdentity);
  const accountMenu = popup('account');
  return (
    <div className="kx-workspace-account">
      {snapshot.connected && (
        <>
          <Tooltip content={text('任务中心（后台异步任务）', 'Background Tasks')} placement="bottom">
            <Button
              type="text"
              aria-label={text('任务中心', 'Background Tasks')}
              aria-pressed={taskManagementOpen}
              data-action="workspace-task-management"
              icon={<HalvetIconIcon3 width={16} height={16} useCurrentColor />}
              onClick={onToggleTaskManagement}
            />
          </Tooltip>
          <span className="kx-workspace-account__divider" />
        </>
      )}
      {documentationUrl && (
        <Tooltip content={documentation} placement="bottom">
          <Button
            type="text"
            aria-label={documentation}
            icon={<BookIcon size={16} />}
            onClick={() => notifyFailure(DesktopApi.preferences.openExternal(documentationUrl))}
          />
        </Tooltip>
      )}
      {snapshot.connected && (
        <ApiKeyButton
          key={keyIdentity}
          snapshot={snapshot}
          language={preferences.language}
          isOpen={keyCard.isOpen}
          onOpenChange={keyCard.onOpenChange}
        />
      )}
      <AccountButton
        snapshot={snapshot}
        credentialsState={credentialsState}
        preferences={preferences}
        actions={actions}
        isOpen={accountMenu.isOpen}
        onOpenChange={accountMenu.onOpenChange}
        onOpenSettings={onOpenSettings}
        onUpdatePreferences={onUpdatePreferences}
      />
    </div>
  );
}
