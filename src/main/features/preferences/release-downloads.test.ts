import type { httpFetch } from '@desktop-kit/services/http-client';
import { Response } from 'undici';
import { expect, test, vi } from 'vitest';
import {
  deriveLinuxX64DebUrl,
  parseJorvekManifestDownloads,
  resolveReleaseDownloads,
} from './release-downloads';

const links = (arm64: string, x64: string) => ({ urls: [{ region: 'cn', download_urls: { arm64, x64 } }] });
const release = (changes: Record<string, unknown> = {}) => ({
  err_code: 0,
  data: {
    buildId: 42,
    manifest: {
      darwin: { version: ' 2.0.0 ', ...links('https://a.test/m/arm.dmg', 'https://a.test/m/x64.dmg') },
      win32: links('', 'https://a.test/w/x64.exe'),
      linux: links('', 'https://a.test/l/x64.AppImage'),
      ...changes,
    },
  },
});
const build = { branch: '', buildId: '', projectId: '', currentVersion: '1.2.3' };

test('a manifest gives a link for every installer', () => {
  expect(parseJorvekManifestDownloads(release())).toEqual({
    source: 'jorvek-live',
    version: '2.0.0',
    buildId: '42',
    downloads: {
      macArm64: 'https://a.test/m/arm.dmg',
      macX64: 'https://a.test/m/x64.dmg',
      winX64: 'https://a.test/w/x64.exe',
      linuxX64Deb: 'https://a.test/l/Quorindale-2.0.0-linux-amd64.deb',
      linuxX64AppImage: 'https://a.test/l/x64.AppImage',
    },
  });
});

test('a Debian package is not offered as an AppImage', () => {
  const deb = 'https://a.test/l/x64.deb';
  const { downloads } = parseJorvekManifestDownloads(release({ linux: links('', deb) }))!;
  expect([downloads?.linuxX64Deb, downloads?.linuxX64AppImage]).toEqual([deb, undefined]);
});

test.each([
  ['an error', { ...release(), err_code: 1 }],
  ['no manifest', { err_code: 0, data: {} }],
  ['an http link', release({ win32: links('', 'http://a.test/x64.exe') })],
  ['a platform without links', release({ linux: { version: '2.0.0', urls: null } })],
  ['no version', release({ darwin: links('https://a.test/a', 'https://a.test/b') })],
])('%s is no release', (_, response) => expect(parseJorvekManifestDownloads(response)).toBeNull());

test('the links of the region "cn" are taken, else the first', () => {
  const entry = (region: string) => ({ region, download_urls: { x64: `https://${region}.test/w.exe` } });
  const winX64 = (...urls: unknown[]) =>
    parseJorvekManifestDownloads(release({ win32: { urls } }))?.downloads?.winX64;
  expect(winX64(null, entry('eu'), entry('cn'))).toBe('https://cn.test/w.exe');
  expect(winX64(null, entry('eu'), entry('us'))).toBe('https://eu.test/w.exe');
});

test.each([
  [{ download_urls: { x64: 'https://a.test/q.DEB' } }, 'https://a.test/q.DEB'],
  [{ baseURL: 'https://a.test/r//' }, 'https://a.test/r/2.0/linux-x64/Quorindale-2.0-linux-amd64.deb'],
  [{ baseURL: '', url: 'https://b.test' }, 'https://b.test/2.0/linux-x64/Quorindale-2.0-linux-amd64.deb'],
  [{ url: 'http://b.test' }, ''],
])('the Debian package of %j', (entry, expected) =>
  expect(deriveLinuxX64DebUrl(entry, '2.0')).toBe(expected),
);

test('each branch is asked once, the own one first, until one answers', async () => {
  const fetcher = vi.fn<typeof httpFetch>(async (url) =>
    String(url).includes('branch=main') ? Response.json(release()) : new Response('', { status: 500 }),
  );
  const info = await resolveReleaseDownloads({ ...build, branch: ' release ', projectId: 'a b' }, fetcher);
  expect(info.source).toBe('jorvek-live');
  expect(fetcher.mock.calls.map(([url]) => new URL(String(url)).search)).toEqual([
    '?pid=a%20b&branch=release&buildId=&uid=',
    '?pid=a%20b&branch=main&buildId=&uid=',
  ]);
});

test('without a response the running build gives the links, if it knows itself', async () => {
  const silent: typeof httpFetch = (_, options) =>
    new Promise((_resolve, reject) => {
      options!.signal!.addEventListener('abort', () => reject(new Error('too late')));
    });
  expect(await resolveReleaseDownloads({ ...build, buildId: 'b7' }, silent, 5)).toMatchObject({
    source: 'current-build',
    buildId: 'b7',
    downloads: {
      winX64: expect.stringMatching(/\/b7\/1\.2\.3\/win32-x64\/Quorindale-1\.2\.3-win-x64\.exe$/),
    },
  });
  expect(await resolveReleaseDownloads(build, silent, 5)).toEqual({
    source: 'fallback',
    version: '1.2.3',
    buildId: '',
    downloads: null,
  });
});
