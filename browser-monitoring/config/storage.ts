/*
 * Keeps the user and device ids and the service's settings in `localStorage`, each entry with its
 * own expiry time. Entries are JSON in base64, written and read by one pair of functions that the
 * others go through. Ids are only looked up or made up here; they are stored when the
 * configuration manager has its settings.
 */
import { quietly } from '../core/failures';
import type { BrowserConfig, BrowserSettings } from './browser-config';

type StoredIds = Pick<BrowserConfig, 'userId' | 'deviceId'>;

export const STORAGE_PREFIX = 'GANTREL';
export const USER_ID_COOKIE_NAME = 'MONITOR_WEB_ID';
export const DEVICE_ID_COOKIE_NAME = 'MONITOR_DEVICE_ID';
export const DEFAULT_ID_LIFETIME_MS = 90 * 24 * 60 * 60 * 1000;

export const getStorageKey = (bid: string): string => STORAGE_PREFIX + bid;

export const getSettingStorageKey = (bid: string, domain: string): string =>
  `${getStorageKey(bid)}::setting::${domain}`;

export const getDefaultSessionId = (): string => crypto.randomUUID();

export const hasSetStorageItem = (bid = ''): boolean => readEntry(getStorageKey(bid)) !== undefined;

/** Returns the stored ids, and new ones for those that are missing. */
export function getDefaultUserIdAndDeviceId(bid = '', storageExpires?: number | boolean): StoredIds {
  const lifetime = idLifetime(storageExpires);
  const key = getStorageKey(bid);
  // Has to run before the read, which can't decode plain JSON.
  glueCodeForStorageSecurity(key, lifetime);
  const stored = lifetime > 0 ? readEntry<StoredIds>(key) : undefined;
  return { userId: stored?.userId || crypto.randomUUID(), deviceId: stored?.deviceId || crypto.randomUUID() };
}

export function setStorageUserIdAndDeviceId({ bid, userId, deviceId, storageExpires }: BrowserConfig): void {
  writeEntry(getStorageKey(bid), { userId, deviceId }, idLifetime(storageExpires));
}

export const getSettingCache = (bid: string, domain: string): BrowserSettings | undefined =>
  readEntry(getSettingStorageKey(bid, domain));

export function setSettingCache(data: BrowserSettings, bid: string, domain: string, lifetime: number): void {
  writeEntry(getSettingStorageKey(bid, domain), data, lifetime);
}

/** Rewrites an entry that an earlier version stored as plain JSON. */
export function glueCodeForStorageSecurity(key: string, lifetime: number): void {
  quietly(() => {
    const text = localStorage.getItem(key);
    // Base64 has no brace, so an entry that is already encoded is left alone.
    if (text?.startsWith('{')) writeEntry(key, JSON.parse(text), lifetime);
  });
}

function idLifetime(storageExpires: number | boolean | undefined): number {
  if (storageExpires === false) return 0;
  // Undefined and `true` both mean 90 days, and a number is taken as it is.
  return typeof storageExpires === 'number' ? storageExpires : DEFAULT_ID_LIFETIME_MS;
}

function readEntry<T>(key: string): T | undefined {
  return quietly(() => {
    const { expires, ...fields } = JSON.parse(decodeURI(atob(localStorage.getItem(key) ?? '')));
    // An entry without `expires` fails the comparison and counts as expired.
    return expires >= Date.now() ? fields : undefined;
  });
}

function writeEntry(key: string, fields: object, lifetime: number): void {
  // Leaves an existing entry in place; it doesn't delete it.
  if (lifetime <= 0) return;
  // `btoa` throws on characters beyond Latin-1, so `encodeURI` first turns the text into ASCII.
  quietly(() =>
    localStorage.setItem(key, btoa(encodeURI(JSON.stringify({ ...fields, expires: Date.now() + lifetime })))),
  );
}
