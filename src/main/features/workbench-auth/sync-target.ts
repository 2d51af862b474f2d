import { textFor } from '@desktop-kit/services/interface-language';
import type { ResolvedApiKeyProfile } from '@main/features/credentials/credentials.service';
import { normalizeEmail } from '@main/features/credentials/email-profiles';
import type { ScopeSelection, SyncTarget, WorkspaceSnapshot } from '@shared/connections';
import { trimTrailingSlashes } from '@shared/slash-paths';

export const NO_SYNC_TARGET: Readonly<SyncTarget> = { connected: false, mode: 'none', targetKey: '' };

/** The sync state of everything while there is no target. */
export const stateWithoutTarget = () => {
  const reason = textFor('尚未连接 Quorindale', 'Not connected to Quorindale');
  return { state: 'unknown', reason } as const;
};

/** Normalises a URL for use in target keys and for comparing servers. */
export function normalizeSyncBaseUrl(url = ''): string {
  const text = trimTrailingSlashes(url.trim());
  if (!URL.canParse(text)) return text.toLowerCase();
  const { origin, pathname } = new URL(text);
  return origin.toLowerCase() + trimTrailingSlashes(pathname);
}

/** Sync records are keyed by the saved connection, so two connections to one account don't share them. */
export function buildApiKeySyncTarget(profile: ResolvedApiKeyProfile): SyncTarget {
  const { id, baseUrl, apiKey, accountId = 'default', userId = 'default', remoteOriginalUrl } = profile;
  return {
    connected: true,
    mode: 'api-key',
    targetKey: [`apikey:${id}`, normalizeSyncBaseUrl(baseUrl), accountId, userId].join('|'),
    baseUrl,
    apiKey,
    ...(remoteOriginalUrl && { remoteOriginalUrl }),
    selection: apiKeySelection(profile),
  };
}

/**
 * Sync records belong to the account and its scope, whatever partition it is signed in in. While the scope isn't
 * known, there is no target.
 */
export function buildEmailSyncTarget(
  baseUrl: string,
  email: string | undefined,
  selection: ScopeSelection | null,
): SyncTarget {
  if (!selection) return NO_SYNC_TARGET;
  const { libraryId, spaceId, userId } = selection;
  const address = normalizeEmail(email ?? '');
  const targetKey = [`email:${normalizeSyncBaseUrl(baseUrl)}`, address, libraryId, spaceId, userId].join('|');
  return { connected: true, mode: 'email', targetKey, baseUrl, selection };
}

export function buildApiKeyWorkspaceSnapshot(profile: ResolvedApiKeyProfile): WorkspaceSnapshot {
  return {
    baseUrl: profile.baseUrl,
    connected: true,
    connectionLabel: profile.name,
    libraries: [],
    mode: 'api-key',
    profileId: profile.id,
    selection: apiKeySelection(profile),
    targetKey: buildApiKeySyncTarget(profile).targetKey,
  };
}

function apiKeySelection(profile: ResolvedApiKeyProfile): ScopeSelection {
  const { id, name, accountId = 'default', userId = 'default' } = profile;
  return {
    libraryId: id,
    libraryName: name,
    spaceId: accountId,
    spaceName: accountId,
    userId,
    userName: userId,
  };
}
