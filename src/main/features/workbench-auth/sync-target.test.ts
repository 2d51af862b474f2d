import type { ScopeSelection } from '@shared/connections';
import { fake } from '@testing/fake';
import { expect, test } from 'vitest';
import type { ResolvedApiKeyProfile } from '../credentials/credentials.service';
import { buildApiKeySyncTarget, buildEmailSyncTarget, normalizeSyncBaseUrl } from './sync-target';

test.each([
  [' HTTPS://Host.example:443/Kq// ', 'https://host.example/Kq'],
  ['http://host:1933/?a=1', 'http://host:1933'],
  ['Not a URL/', 'not a url'],
  [undefined, ''],
])('%o is compared as %o', (url, expected) => expect(normalizeSyncBaseUrl(url)).toBe(expected));

test('sync records are filed under connection, server, account and user', () => {
  const profile = fake<ResolvedApiKeyProfile>({ id: 'p1', baseUrl: 'http://Host/Kq/', userId: '' });
  expect(buildApiKeySyncTarget(profile).targetKey).toBe('apikey:p1|http://host/Kq|default|');

  const scope = fake<ScopeSelection>({ libraryId: 'l', spaceId: 's', userId: 'u' });
  expect(buildEmailSyncTarget('https://h/kq', ' Ann@X ', scope).targetKey).toBe(
    'email:https://h/kq|ann@x|l|s|u',
  );
  expect(buildEmailSyncTarget('https://h', 'ann@x', null)).toMatchObject({ connected: false, targetKey: '' });
});
