/*
 * Covers how connections are named, compared, grouped and chosen, along with the checks on the
 * sign-in form. The shared fixtures describe one connected workspace and build credentials whose
 * active id is `p1`, and the tests vary these to reach each fallback.
 */
import { DEFAULT_CREDENTIALS_STATE, DISCONNECTED_SNAPSHOT } from '@renderer/platform/ipc/defaults';
import type { CredentialsState, MemberLibrary, ProfileSummary, WorkspaceSnapshot } from '@shared/connections';
import { expect, test } from 'vitest';
import { activeProfile, defaultBaseUrl } from './active-profile';
import { type ConnectionLabelInput, formatConnectionLabel, workspaceLabelOf } from './connection-label';
import { buildServiceSwitcherModel } from './service-switcher';
import { HOSTED_DEFAULT_BASE_URL, serviceUrlKey } from './service-url';
import { validateSignIn } from './sign-in-form';

// The rows follow the order in which `formatConnectionLabel` decides: own name, hosted service,
// host with or without its machine, machine alone, and finally the local default. The `acme/lin`
// pair shows that a name is generic only if the ids it repeats are known.
test.each<[string, ConnectionLabelInput, string]>([
  ['its own name', { name: ' Team ', baseUrl: 'http://a:1' }, 'Team'],
  ['the host for a generic name', { name: '本机 Quorindale', baseUrl: 'http://a:8020/x' }, 'a:8020'],
  [
    'the host for a name made of its ids',
    { name: 'acme/lin', accountId: 'acme', userId: 'lin', baseUrl: 'http://a' },
    'a',
  ],
  ['such a name without the ids', { name: 'acme/lin', baseUrl: 'http://a' }, 'acme/lin'],
  ['the hosted service', { baseUrl: 'https://api.quorindale.example/quorindale' }, 'Grastow'],
  [
    'machine and host behind a tunnel',
    { baseUrl: 'http://127.0.0.1:5000', machineId: 'm1', machineName: 'dev', viaSshTunnel: true },
    'dev (127.0.0.1:5000)',
  ],
  [
    'the machine without an address',
    { name: '自托管服务 (dev)', machineId: 'm1', machineName: 'dev' },
    'dev',
  ],
  ['this machine', { machineId: 'local', machineName: 'laptop' }, 'Local Quorindale'],
])('a connection is called after %s', (_, connection, label) => {
  expect(formatConnectionLabel(connection, 'en-US')).toBe(label);
});

// Scheme and host are lower-cased, while the path keeps its case. The default port, query,
// fragment and trailing slashes are dropped. Text that isn't a URL is still trimmed and
// lower-cased, so it can be compared as well.
test.each([
  ['HTTPS://Host.Example//', 'https://host.example'],
  ['http://host:80/API/?q=1#x', 'http://host/API'],
  [' Not a URL/ ', 'not a url'],
  ['/', ''],
])('%s has the key "%s"', (address, key) => expect(serviceUrlKey(address)).toBe(key));

const profile = (id: string, more: Partial<ProfileSummary> = {}) =>
  ({ id, kind: 'self-hosted', name: '', baseUrl: 'http://a', ...more }) as ProfileSummary;
/**
 * The empty `userName` makes labels fall back to the id `lin`.
 */
const selection = {
  spaceId: 'acme',
  spaceName: 'Default',
  libraryId: 'lib',
  libraryName: 'Team',
  userId: 'lin',
  userName: '',
};
const online: WorkspaceSnapshot = {
  ...DISCONNECTED_SNAPSHOT,
  connected: true,
  connectionLabel: '',
  mode: 'api-key',
  selection,
};
/**
 * Two users in the space are what make the workspace label include the chosen one.
 */
const users = ['lin', 'mara'].map((id) => ({ id, name: id }));
const libraries: MemberLibrary[] = [
  { id: 'lib', name: 'Team', edition: 'enterprise', spaces: [{ id: 'acme', name: 'Default', users }] },
];
/**
 * `p1` is active even if no such profile is passed, which the test of a connection without a saved
 * key relies on.
 */
const saved = (...profiles: ProfileSummary[]) => ({
  ...DEFAULT_CREDENTIALS_STATE,
  activeProfileId: 'p1',
  profiles,
});

test.each<[string, WorkspaceSnapshot, string]>([
  ['not connected', DISCONNECTED_SNAPSHOT, '未连接'],
  ['an account', { ...online, mode: 'email' }, 'Team / Default'],
  ['an account that chose a colleague', { ...online, mode: 'email', libraries }, 'Team / Default / lin'],
  ['a key', online, 'a'],
])('the workspace label of %s', (_, snapshot, label) => {
  expect(workspaceLabelOf(snapshot, saved(profile('p1')), 'en-US')).toBe(label);
});

test('keys of one server form one service, with its accounts and the users of the current one', () => {
  const model = buildServiceSwitcherModel({
    language: 'en-US',
    snapshot: online,
    credentialsState: saved(
      profile('p0', { baseUrl: 'HTTP://A/', accountId: 'acme', userId: 'lin', needsKeyUpdate: true }),
      profile('p1', { accountId: 'acme', userId: 'ada', name: 'Ours' }),
      profile('p2', { accountId: 'beta', userId: 'bob' }),
      profile('p3', { baseUrl: 'http://b', needsKeyUpdate: true }),
      profile('p4', { baseUrl: 'http://b/' }),
      profile('mail', { kind: 'email' }),
    ),
  });
  expect(model.services.map(({ id, label, selected }) => [id, label, selected])).toEqual([
    ['p1', 'Ours', true],
    ['p4', 'b', false],
  ]);
  const targets = (options: typeof model.users) =>
    options.map(({ id, targetProfileId }) => [id, targetProfileId]);
  // Both `p0` and `p1` belong to `acme`, and the account points to the active `p1`.
  expect(targets(model.accounts)).toEqual([
    ['acme', 'p1'],
    ['beta', 'p2'],
  ]);
  // Just the users of the current account `acme` appear, so `bob` of `beta` is missing. `lin`
  // remains reachable although the key of `p0` needs an update.
  expect(targets(model.users)).toEqual([
    ['ada', 'p1'],
    ['lin', 'p0'],
  ]);
});

test('a connection without a saved key is a service, too', () => {
  const snapshot = { ...online, baseUrl: 'http://c', connectionLabel: '' };
  const model = buildServiceSwitcherModel({ language: 'en-US', snapshot, credentialsState: saved() });
  // With no profile to take an id from, the service uses the selected library's id, and its label
  // comes from the snapshot's address.
  expect(model.services).toEqual([expect.objectContaining({ id: 'lib', label: 'c', selected: true })]);
  // The null target tells that no saved connection exists to switch to for this account.
  expect(model.accounts).toEqual([{ id: 'acme', label: 'acme', targetProfileId: null }]);
});

// Spaces around the address are accepted, but not within it, and the domain needs a dot. A
// password of one space passes, since only an empty one counts as missing.
test.each([
  [' lin@acme.example ', ' ', {}],
  ['lin@acme', 'x', { email: 'invalidEmail' }],
  ['lin@@acme.example', '', { email: 'invalidEmail', password: 'required' }],
  ['lin yue@acme.example', 'x', { email: 'invalidEmail' }],
])('signing in as "%s" with "%s"', (email, password, errors) => {
  expect(validateSignIn(email, password)).toEqual(errors);
});

// The second row skips `mail`, although it comes first, because an `api-key` mode accepts no email
// profile. In the last row the mode `none` wins over an id that does exist.
test.each<[string, Partial<CredentialsState>, string | undefined, string]>([
  ['the one in use', { activeMode: 'api-key', activeProfileId: 'key2' }, 'key2', 'http://b'],
  [
    'another of its mode, when it is gone',
    { activeMode: 'api-key', activeProfileId: 'old' },
    'key',
    'http://a',
  ],
  ['an account', { activeMode: 'email', activeProfileId: null }, 'mail', HOSTED_DEFAULT_BASE_URL],
  ['none', { activeMode: 'none', activeProfileId: 'key' }, undefined, HOSTED_DEFAULT_BASE_URL],
])('the active connection is %s', (_, active, id, baseUrl) => {
  const profiles = [
    profile('mail', { kind: 'email' }),
    profile('key'),
    profile('key2', { baseUrl: 'http://b' }),
  ];
  const credentials = { ...saved(...profiles), ...active };
  expect(activeProfile(credentials)?.id).toBe(id);
  expect(defaultBaseUrl(credentials)).toBe(baseUrl);
});
