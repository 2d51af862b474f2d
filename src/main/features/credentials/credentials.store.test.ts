import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { temporaryFolder } from '@testing/temporary-folder';
import { beforeEach, expect, test } from 'vitest';
import { type ConnectionProfile, toSummary } from './connection-profile';
import { CredentialsStore } from './credentials.store';

const KEY = 'kq-0123456789abcdef';
const plain = (text: string) => `plain:${Buffer.from(text).toString('base64')}`;

let path: string;
beforeEach(async () => {
  path = join(temporaryFolder(), 'quorindale-credentials.json');
});

async function loaded(profile: Partial<ConnectionProfile>) {
  const stored = { id: 'p', kind: 'self-hosted', name: 'Mine', baseUrl: 'http://host', ...profile };
  await writeFile(path, JSON.stringify({ activeMode: 'api-key', activeProfileId: 'p', profiles: [stored] }));
  const store = new CredentialsStore(path);
  const [read] = (await store.load()).profiles;
  const [written] = JSON.parse(await readFile(path, 'utf8')).profiles;
  return { stored, written, summary: toSummary(store.key, read!) };
}

test.each([plain(KEY), KEY])('a key that anybody could read is encrypted: %s', async (encryptedApiKey) => {
  const { written, summary } = await loaded({ encryptedApiKey });
  expect(written.encryptedApiKey).toMatch(/^local:/);
  expect(summary).toMatchObject({ maskedApiKey: 'kq-012••••cdef' });
  expect(summary.needsKeyUpdate).toBeUndefined();
});

test('a key of the retired keychain stays as it is and is asked for again', async () => {
  const { stored, written, summary } = await loaded({ encryptedApiKey: 'safe:AAAA' });
  expect(written).toEqual(stored);
  expect(summary).toMatchObject({ maskedApiKey: '', needsKeyUpdate: true, legacyKeychain: true });
});

test('a password that anybody could read is removed, never used', async () => {
  const account = { kind: 'email' as const, encryptedPassword: plain('pass'), autoRelogin: true };
  const { written, summary } = await loaded(account);
  expect(written.encryptedPassword).toBeUndefined();
  expect(summary.autoRelogin).toBe(false);
});

test('a field of another type costs nothing else of its connection', async () => {
  const damaged = { email: 5, encryptedPassword: {}, machineName: [], userId: 'ann' };
  const { stored, summary } = await loaded({ kind: 'email', ...damaged } as object);
  expect(summary).toMatchObject({ name: stored.name, userId: 'ann' });
  expect([summary.email, summary.machineName]).toEqual([undefined, undefined]);
});

test('a profile that an earlier version imported from this machine belongs to it', async () => {
  const { written } = await loaded({ name: '本机 kxcli.conf 配置' });
  expect(written).toMatchObject({ machineId: 'local', machineName: '本机' });
});

test.each([
  ['that was imported from a machine', { machineId: 'm1' }, true],
  ['with a certificate', { machineId: 'm1', baseUrl: 'https://host' }, undefined],
  ['that the user typed', {}, undefined],
  ['that the user typed since', { machineId: 'm1', viaSshTunnel: false }, undefined],
  [
    "that names the machine's own server",
    { machineId: 'm1', viaSshTunnel: false, baseUrl: 'http://localhost:8021' },
    true,
  ],
])('a connection of an earlier version %s uses a tunnel: %s', async (_, profile, viaSshTunnel) => {
  const { stored, summary } = await loaded(profile);
  expect(summary.viaSshTunnel).toBe(viaSshTunnel);
  expect(summary.baseUrl).toBe(stored.baseUrl);
});

test.each([
  ['a document of another shape', '{"activeMode":"remote","activeProfileId":5,"profiles":{}}'],
  ['no document', 'not JSON'],
])('%s reads as an empty store and is left as it is', async (_, text) => {
  await writeFile(path, text);
  expect(await new CredentialsStore(path).load()).toEqual({
    activeMode: 'none',
    activeProfileId: null,
    knownKeys: [],
    profiles: [],
    version: 1,
  });
  expect(await readFile(path, 'utf8')).toBe(text);
});

test('changes follow each other, and what was handed out stays as it was', async () => {
  const store = new CredentialsStore(path);
  const before = await store.load();
  const activate = (id: string) => store.update((file) => ({ ...file, activeProfileId: id }));
  await Promise.all([activate('a'), activate('b')]);
  expect((await store.load()).activeProfileId).toBe('b');
  expect(JSON.parse(await readFile(path, 'utf8')).activeProfileId).toBe('b');
  expect(before.activeProfileId).toBeNull();
});
