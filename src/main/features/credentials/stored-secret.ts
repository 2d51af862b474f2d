import { isLocallyEncrypted, type LocalKey } from '@main/shared/local-key';

// Earlier versions stored secrets in the system keychain or as plain text.
const LEGACY_KEYCHAIN_PREFIX = 'safe:';
const LEGACY_PLAIN_PREFIX = 'plain:';

/** Reads a stored secret, including legacy formats. Returns an empty string on failure. */
export function readStoredSecret(key: LocalKey, record: string): string {
  if (isLocallyEncrypted(record)) return key.decrypt(record);
  if (isLegacyKeychainEncrypted(record)) return '';
  if (!record.startsWith(LEGACY_PLAIN_PREFIX)) return record;
  return Buffer.from(record.slice(LEGACY_PLAIN_PREFIX.length), 'base64').toString('utf8');
}

export function isLegacyKeychainEncrypted(record: string | undefined): boolean {
  return record?.startsWith(LEGACY_KEYCHAIN_PREFIX) ?? false;
}

/** Whether a secret is stored unencrypted. */
export function isStoredReadably(record: string | undefined): boolean {
  return !!record && !isLocallyEncrypted(record) && !isLegacyKeychainEncrypted(record);
}
