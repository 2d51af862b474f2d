/*
 * Wraps the page's connection callbacks in actions whose rejections are already handled. switchTo
 * and disconnect set a pending state, which is cleared as soon as the call settles. The result of
 * a switch then passes through follow, which may lead on to the login or the settings. reported
 * closes each chain and turns a rejection into an error toast and false.
 */
import { useNotices } from '@renderer/components/actions/notices';
import { textIn } from '@renderer/language/pick-text';
import type { WorkspacePageProps } from '@renderer/pages/page-props';
import type { ScopeSelection } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import { useState } from 'react';

export interface ConnectionActionOptions
  extends Pick<
    WorkspacePageProps,
    'onDisconnectConnection' | 'onOpenSettings' | 'onReloginEmail' | 'onSelectScope' | 'onSwitchConnection'
  > {
  language: InterfaceLanguage;
}

export type ConnectionActions = ReturnType<typeof useConnectionActions>;

const KEY_WARNING_SECONDS = 5;

/**
 * The toolbar's ways to change where requests go. Each reports its outcome in a toast, and resolves to false
 * when the user or the main process refused it.
 */
export function useConnectionActions(options: ConnectionActionOptions) {
  const text = textIn(options.language);
  const { toast } = useNotices();
  // switchTo does not check this itself, so callers hold back further switches while it is set.
  const [switchingId, setSwitchingId] = useState<string>();
  const [isDisconnecting, setDisconnecting] = useState(false);
  const switchFailure = text('切换连接失败', 'Failed to switch connection');

  // Also catches what is thrown inside follow, because that runs within the same promise chain.
  const reported = (change: Promise<boolean>, failureText?: string) =>
    change.catch((error: Error) => {
      toast('error', failureText ?? error.message);
      return false;
    });

  // The order of the cases matters: a result that needs a new login or key is dealt with before ok
  // is read. So ok false with needsKeyUpdate true opens the settings and resolves to true, while
  // ok false with only a message shows that message and resolves to false. A result with stayed
  // ends without a toast.
  const follow = (result: Awaited<ReturnType<typeof options.onSwitchConnection>>) => {
    const { ok, message, email = '', needsRelogin, needsKeyUpdate, stayed } = result;
    if (stayed) return false;
    if (needsRelogin) {
      options.onReloginEmail(email, message);
    } else if (needsKeyUpdate) {
      const warning = text(
        '该连接的旧版凭据无法解密，请在设置页重新填写 API Key 或重新导入本地配置',
        'Stored credentials for this connection cannot be decrypted. Please re-enter the API Key in Settings.',
      );
      toast('warning', message || warning, KEY_WARNING_SECONDS);
      options.onOpenSettings();
    } else if (ok) {
      toast('success', message || text('已切换连接', 'Connection switched'));
    } else {
      toast('error', message || switchFailure);
      return false;
    }
    return true;
  };

  return {
    /** The profile that is being switched to. */
    switchingId,
    isDisconnecting,

    switchTo: (profileId: string) => {
      setSwitchingId(profileId);
      // The pending ID is cleared before follow runs, and after a rejection too, so the rows do
      // not stay blocked.
      const switching = options.onSwitchConnection(profileId).finally(() => setSwitchingId(undefined));
      return reported(switching.then(follow), switchFailure);
    },

    disconnect: () => {
      setDisconnecting(true);
      const disconnecting = options.onDisconnectConnection().finally(() => setDisconnecting(false));
      return reported(
        disconnecting.then(({ ok }) => {
          if (ok) toast('success', text('已断开当前连接', 'Disconnected'));
          return ok;
        }),
      );
    },

    // Success is silent here; a rejection shows the message of the error.
    selectScope: (selection: ScopeSelection) =>
      reported(options.onSelectScope(selection).then(({ ok }) => ok)),
  };
}
