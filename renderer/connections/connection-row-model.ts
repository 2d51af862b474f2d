import { pickText } from '@renderer/language/pick-text';
import type { CredentialsState, ProfileSummary, WorkspaceSnapshot } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import { formatConnectionLabel } from './connection-label';
import { isConfigOf } from './detected-config';

export interface ConnectionRowModel {
  displayName: string;
  isActive: boolean;
  /** The step that the user must take to make the connection work. */
  need: 'none' | 'key' | 'sign-in';
  library: string | undefined;
  /** The configuration that the connection came from may have a key that works. */
  isReimportable: boolean;
}

/** A connection is in use only when its mode is, and when it works. */
export function connectionRowModel(
  profile: ProfileSummary,
  { activeMode, activeProfileId, detectedLocalConfig }: CredentialsState,
  snapshot: WorkspaceSnapshot,
  language: InterfaceLanguage,
): ConnectionRowModel {
  const isEmail = profile.kind === 'email';
  const needsKey = !isEmail && (profile.needsKeyUpdate === true || profile.keyRefused === true);
  const isUsable = isEmail
    ? activeMode === 'email' && snapshot.connected
    : activeMode === 'api-key' && !needsKey;
  const isActive = profile.id === activeProfileId && isUsable;
  return {
    displayName: (isEmail && (profile.email || profile.name)) || formatConnectionLabel(profile, language),
    isActive,
    need: needsKey ? 'key' : isEmail && profile.sessionExpired && !isActive ? 'sign-in' : 'none',
    library: (isActive && snapshot.selection?.libraryName) || profile.libraryName,
    isReimportable: needsKey && detectedLocalConfig !== null && isConfigOf(detectedLocalConfig, profile),
  };
}

/** Explains why a connection's key has to be entered again. */
export const keyUpdateHint = ({ keyRefused, legacyKeychain }: ProfileSummary, language: InterfaceLanguage) =>
  keyRefused
    ? pickText(
        language,
        '服务器不再接受此 API Key，请重新填写',
        'The server no longer accepts this API Key; please re-enter it',
      )
    : legacyKeychain
      ? pickText(
          language,
          '旧版系统钥匙串加密保存的凭据，当前版本已停用钥匙串读取，请重新填写 API Key 或重新导入本地配置',
          'Saved with legacy OS Keychain encryption; please re-enter the API Key or re-import local config',
        )
      : pickText(
          language,
          '本地加密凭据无法解密，请重新填写 API Key 或重新导入配置',
          'Stored encrypted API Key cannot be decrypted; please re-enter or re-import',
        );
