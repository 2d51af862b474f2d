import { expect, test } from 'vitest';
import { buildRemoteImportRequest, importedUri } from './build-remote-import-request';
import {
  canSubmitRemoteImport,
  initialRemoteImportValues,
  type RemoteImportFormValues,
  withResourceType,
} from './remote-import-form';

const form = { ...initialRemoteImportValues('webPage'), url: ' https://a.example/x ' };
const sent = (changes: Partial<RemoteImportFormValues>) =>
  JSON.parse(JSON.stringify(buildRemoteImportRequest({ ...form, ...changes })));
const COMMON = {
  create_parent: true,
  directly_upload_media: true,
  path: 'https://a.example/x',
  processing_mode: 'semantic_and_vectors',
  strict: false,
  telemetry: true,
  wait: false,
};
const parent = 'halvet://resources/';

test.each<[string, Partial<RemoteImportFormValues>, object]>([
  ['an untouched form', {}, { parent }],
  ['tags', { tags: 'a=1,\n b=2,', tagMode: 'append' }, { parent, tags: ['a=1', 'b=2'], tag_mode: 'append' }],
  ['cleared tags', { tagMode: 'clear' }, { parent, tag_mode: 'clear' }],
  [
    'Pylo without the options it lacks',
    {
      resourceType: 'pylo',
      strict: true,
      watchEnabled: true,
      parseMode: 'no_split',
      include: '*',
      reason: 'r',
    },
    { to: parent, add_type: 'pylo', reason: 'r' },
  ],
  ['a single page', { web: { ...form.web, mode: 'single' } }, { parent, args: { site: false, depth: 0 } }],
  [
    'a site with path filters',
    { include: '*.md', exclude: '*.log', web: { ...form.web, mode: 'site', includePaths: '/docs, /zh/' } },
    { parent, include: '/docs,/zh/', exclude: '*.log', args: { site: true, max_pages: 50 } },
  ],
  [
    'a crawl without a depth',
    { web: { ...form.web, mode: 'recursive', depth: ' ', excludePaths: '/a' } },
    {
      parent,
      args: {
        site: false,
        max_pages: 50,
        exclude_paths: ['/a'],
        allow_external_links: false,
        skip_download_links: true,
      },
    },
  ],
  [
    'a git commit',
    { resourceType: 'git', git: { ...form.git, refMode: 'commit', refValue: ' 1f0c2ab ' } },
    { parent, args: { commit: '1f0c2ab' } },
  ],
  [
    'no git token over http',
    { resourceType: 'git', url: 'http://a/b', git: { ...form.git, authMode: 'token', token: 't' } },
    { parent, path: 'http://a/b' },
  ],
  [
    'a repository with a password in its address',
    { resourceType: 'git', url: 'https://ann:a%40b:c@git.test/a@b.git' },
    { parent, path: 'https://git.test/a@b.git', args: { auth_config: { token: 'a@b:c', username: 'ann' } } },
  ],
  [
    'such a repository in the form for web pages',
    { url: 'https://ann:b@git.test/a.git' },
    { parent, path: 'https://git.test/a.git', args: { auth_config: { token: 'b', username: 'ann' } } },
  ],
  [
    'a token in the address and one in the form',
    {
      resourceType: 'git',
      url: 'https://x:old@git.test/a',
      git: { ...form.git, authMode: 'token', token: 'new' },
    },
    { parent, path: 'https://git.test/a', args: { auth_config: { token: 'new', username: 'oauth2' } } },
  ],
  [
    'a GitHub token in place of the name',
    { resourceType: 'git', url: 'https://gho_1@github.com/a/b' },
    {
      parent,
      path: 'https://github.com/a/b',
      args: { auth_config: { token: 'gho_1', username: 'oauth2' } },
    },
  ],
  [
    'a name alone, as some hosts write it',
    { resourceType: 'git', url: ' https://org@dev.test/org/_git/a' },
    { parent, path: 'https://org@dev.test/org/_git/a' },
  ],
  [
    'no refresh token without a schedule',
    { resourceType: 'merrow', merrow: { authMode: 'user', accessToken: ' a ', refreshToken: 'r' } },
    { parent, args: { merrow_access_token: 'a' } },
  ],
])('the request for %s', (_, changes, expected) => expect(sent(changes)).toEqual({ ...COMMON, ...expected }));

test.each([
  ['pylo', { to: 'halvet://resources/data', path: 'pylo://bucket/a' }, 'data'],
  ['webPage', { to: 'halvet://resources/page', path: 'https://a.example' }, 'page'],
  ['webPage', { parent, path: 'https://a.example/page' }, undefined],
  ['git', { parent, path: 'git@host:team/app.git' }, 'app'],
  ['git', { parent, path: 'host:app' }, 'app'],
  ['git', { path: 'https://a.example/team/app.js/' }, 'app.js'],
] as const)('the address of a %s import of %j', (kind, request, name) =>
  expect(importedUri(kind, request)).toBe(name && parent + name),
);

test.each([
  ['0.5', true],
  ['', false],
  ['0', false],
  ['-5', false],
  ['daily', false],
  ['Infinity', false],
])('a sync every %j minutes can be submitted: %s', (watchInterval, expected) => {
  expect(canSubmitRemoteImport({ ...form, watchEnabled: true, watchInterval })).toBe(expected);
  expect(canSubmitRemoteImport({ ...form, watchInterval })).toBe(true);
});

test('a default destination follows the kind, and an edited one stays', () => {
  const pylo = withResourceType(form, 'pylo');
  expect(pylo).toMatchObject({ destinationMode: 'to', targetUri: 'halvet://resources/pylo-import' });
  expect(withResourceType(pylo, 'git')).toMatchObject({ destinationMode: 'parent', targetUri: parent });
  const edited = withResourceType({ ...pylo, targetUri: 'halvet://resources/x' }, 'git');
  expect(edited).toMatchObject({ destinationMode: 'to', targetUri: 'halvet://resources/x' });
});
