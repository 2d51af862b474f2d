import { isLocallyEncrypted, type LocalKey } from '@main/shared/local-key';

// Earlier versions left secrets to the system's keychain, or wrote them in a readable form.
const LEGACY_KEYCHAIN_PREFIX = 'safe:';
const LEGACY_PLAIN_PREFIX = 'plain:';

/** Reads a stored secret, also one that an earlier version wrote; empty when it can't be read. */
export function readStoredSecret(key: LocalKey, record: string): string {
  if (isLocallyEncrypted(record)) return key.decrypt(record);
  if (isLegacyKeychainEncrypted(record)) return '';
  if (!record.startsWith(LEGACY_PLAIN_PREFIX)) return record;
  return Buffer.from(record.slice(LEGACY_PLAIN_PREFIX.length), 'base64').toString('utf8');
}

export function isLegacyKeychainEncrypted(record: string | undefined): boolean {
  return record?.startsWith(LEGACY_KEYCHAIN_PREFIX) ?? false;
}

/** Anybody who can read the file can read such a secret. */
export function isStoredReadably(record: string | undefined): boolean {
  return !!record && !isLocallyEncrypted(record) && !isLegacyKeychainEncrypted(record);
}
