/*
 * Pins down two rules: when a saved connection counts as in use and what it needs from the user,
 * and when a configuration found on a machine counts as already saved. Both tables start from
 * matching defaults, and each row overrides just the fields that matter to its case.
 */
import { DEFAULT_CREDENTIALS_STATE, DISCONNECTED_SNAPSHOT } from '@renderer/platform/ipc/defaults';
import type { CredentialsState, DetectedLocalConfig, ProfileSummary } from '@shared/connections';
import { expect, test } from 'vitest';
import { connectionRowModel } from './connection-row-model';
import { isConfigImported } from './detected-config';

const profile = (more: Partial<ProfileSummary> = {}) =>
  ({
    id: 'p',
    kind: 'self-hosted',
    name: 'p',
    baseUrl: 'http://a',
    maskedApiKey: 'kx-1',
    ...more,
  }) as ProfileSummary;
const config = (more: Partial<DetectedLocalConfig> = {}) =>
  ({ baseUrl: 'http://a', machineId: 'local', maskedApiKey: 'kx-1', ...more }) as DetectedLocalConfig;

// After the name and overrides come the active mode, whether the snapshot is connected, and the
// expected `isActive` and `need`. The first row shows that a key stays active while disconnected;
// an account doesn't, but it asks for a sign-in only once its session has expired.
test.each<[string, Partial<ProfileSummary>, CredentialsState['activeMode'], boolean, boolean, string]>([
  ['a key in use', {}, 'api-key', false, true, 'none'],
  ['a key that cannot be read', { needsKeyUpdate: true }, 'api-key', true, false, 'key'],
  ['a key that was revoked', { keyRefused: true }, 'api-key', false, false, 'key'],
  ['an account in use', { kind: 'email' }, 'email', true, true, 'none'],
  ['an account that is offline', { kind: 'email' }, 'email', false, false, 'none'],
  [
    'an account whose session is over',
    { kind: 'email', sessionExpired: true },
    'email',
    false,
    false,
    'sign-in',
  ],
  ['an account beside a key', { kind: 'email' }, 'api-key', true, false, 'none'],
])('%s', (_, more, activeMode, connected, isActive, need) => {
  // The active id always equals the profile's, so mode, connection and key state alone decide the
  // result.
  const credentials = { ...DEFAULT_CREDENTIALS_STATE, activeMode, activeProfileId: 'p' };
  const snapshot = { ...DISCONNECTED_SNAPSHOT, connected };
  expect(connectionRowModel(profile(more), credentials, snapshot, 'en-US')).toMatchObject({ isActive, need });
});

// In the last row the two base addresses differ, but the machine, the key and `remoteOriginalUrl`
// agree, which is enough for a match.
test.each<[string, Partial<DetectedLocalConfig>, Partial<ProfileSummary>, boolean]>([
  ['the same server and key', {}, {}, true],
  ['another key', { maskedApiKey: 'kx-2' }, {}, false],
  ['the same address on another machine', { machineId: 'm' }, {}, false],
  [
    'the original address of a tunnel',
    { machineId: 'm', baseUrl: 'http://box', remoteOriginalUrl: 'http://127.0.0.1:8020' },
    { machineId: 'm', baseUrl: 'http://127.0.0.1:5000', remoteOriginalUrl: 'http://127.0.0.1:8020' },
    true,
  ],
])('a found configuration with %s', (_, found, saved, isImported) => {
  expect(isConfigImported(config(found), [profile(saved)])).toBe(isImported);
});
