import { fakeBridge } from '@renderer/testing/fake-bridge';
import { afterEach, expect, test, vi } from 'vitest';
import { isLocalServerUrl, withLocalOffset } from './naive-timestamps';
import { proxyBlob, proxyGetResult, proxyJson } from './proxy-requests';

afterEach(() => vi.unstubAllGlobals());

function serverAnswers(status: number, body: unknown) {
  const bodyText = typeof body === 'string' ? body : JSON.stringify(body);
  const headers = { 'content-type': 'application/json' };
  const { desktop } = fakeBridge({ 'workbench.proxy-fetch': { status, statusText: '', headers, bodyText } });
  vi.stubGlobal('window', { desktop });
}

const REFUSAL = { status: 'error', error: { code: 'BUSY', message: 'Try later', details: { lock: 1 } } };

test.each([
  ['a refusal with status 200', 200, REFUSAL, { ...REFUSAL.error, status: 200 }],
  [
    "the gateway's refusal",
    200,
    { ResponseMetadata: { Error: { Code: 'Denied', Message: 'No' } } },
    { code: 'Denied', message: 'No' },
  ],
  ['a sign-in page', 200, '<html>Sign in</html>', { code: 'INVALID_RESPONSE' }],
  ['a plain-text failure', 502, ' Bad gateway\n', { code: 'HTTP_502', message: 'Bad gateway', status: 502 }],
  ['a failure without a body', 500, '', { message: 'HTTP 500' }],
])('%s fails the request', async (_, status, body, error) => {
  serverAnswers(status, body);
  await expect(proxyJson('/a', { method: 'POST', body: {} })).rejects.toMatchObject(error);
});

test('an empty response is enough for a write, but not for a read', async () => {
  serverAnswers(200, '');
  expect(await proxyJson('/a', { method: 'POST' })).toBeUndefined();
  await expect(proxyGetResult('/a')).rejects.toThrow();
});

test('a refusal is not taken for the file, unless the file is JSON', async () => {
  serverAnswers(200, REFUSAL);
  await expect(proxyBlob('/download?uri=halvet://a.md')).rejects.toThrow('Try later');
  const { blob } = await proxyBlob('/download?uri=halvet://a.json');
  expect(JSON.parse(await blob.text())).toEqual(REFUSAL);
});

test.each([
  ['2026-01-02T03:04:05', -480, '2026-01-02T03:04:05+08:00'],
  ['2026-01-02T03:04:05', 330, '2026-01-02T03:04:05-05:30'],
  ['2026-01-02T03:04:05', 0, '2026-01-02T03:04:05Z'],
  [' 2026-01-02T03:04:05+02:00 ', -480, '2026-01-02T03:04:05+02:00'],
  ['soon', -480, 'soon'],
])('the time %s of a local server at offset %i', (time, localOffsetMinutes, completed) => {
  expect(withLocalOffset(time, { assumeLocalNaiveTimestamps: true, localOffsetMinutes })).toBe(completed);
  expect(withLocalOffset(time, { localOffsetMinutes })).toBe(time.trim());
});

test.each([
  ['http://[::1]:1933', true],
  ['http://Studio.local', true],
  ['https://example.com', false],
  ['no address', false],
])('%s is a local server: %s', (url, isLocal) => expect(isLocalServerUrl(url)).toBe(isLocal));
