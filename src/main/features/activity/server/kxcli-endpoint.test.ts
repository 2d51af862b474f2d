import type { SyncTarget } from '@shared/connections';
import { expect, test } from 'vitest';
import { doesActiveTargetMatchLocalKxCli, parseKxCliRaw } from './kxcli-endpoint';

const URL = 'http://server:8080';
const byKey: SyncTarget = { connected: true, mode: 'api-key', targetKey: 'ada', baseUrl: URL, apiKey: 'key' };
const byTunnel = { ...byKey, baseUrl: 'http://127.0.0.1:4711', remoteOriginalUrl: URL };
const byEmail: SyncTarget = { connected: true, mode: 'email', targetKey: 'ada', baseUrl: URL };

test.each<[string, Parameters<typeof doesActiveTargetMatchLocalKxCli>, boolean]>([
  ['the same server and key', [byKey, { url: `${URL}/`, apiKey: ' key ' }, undefined], true],
  ['another key', [byKey, { url: URL, apiKey: 'other' }, undefined], false],
  ['no key of their own', [byKey, { url: URL }, undefined], true],
  ['the server behind our tunnel', [byTunnel, { url: URL, apiKey: 'key' }, undefined], true],
  ['another server', [byKey, { url: 'http://other', apiKey: 'key' }, undefined], false],
  ['no server', [{ ...byKey, baseUrl: undefined }, { apiKey: 'key' }, undefined], false],
  ["the e-mail account's key", [byEmail, { url: URL, apiKey: 'agent' }, 'agent'], true],
  ["a key that isn't known to be the account's", [byEmail, { url: URL, apiKey: 'agent' }, undefined], false],
  [
    'the server of a connection that is gone',
    [{ ...byKey, connected: false }, { url: URL }, undefined],
    false,
  ],
])('do the plug-ins write here? They have %s', (_, given, expected) => {
  expect(doesActiveTargetMatchLocalKxCli(...given)).toBe(expected);
});

test.each([
  ['{"url":" http://a/ ","api_key":""}', { url: 'http://a/', apiKey: undefined }],
  ['{"apiKey":"k"}', { url: undefined, apiKey: 'k' }],
  ['url=http://a', undefined],
  ['', undefined],
])('half a configuration: %s', (raw, endpoint) => expect(parseKxCliRaw(raw)).toEqual(endpoint));
