import { expect, test } from 'vitest';
import { classifyProfileKind, isLoopbackHostname, normalizeBaseUrl } from './server-address';

test.each([
  ['  ', 'https://api.quorindale.example/quorindale'],
  ['https://API.quorindale.example:443/', 'https://api.quorindale.example/quorindale'],
  ['https://api.quorindale.example/other/', 'https://api.quorindale.example/other'],
  ['http://me:secret@10.0.0.5:1933/api/v1/?a=1#b', 'http://10.0.0.5:1933'],
  ['http://host/kq/API/V1', 'http://host/kq'],
  ['http://host/health/api/v1', 'http://host/health'],
])('%o is stored as %s', (text, expected) => expect(normalizeBaseUrl(text)).toBe(expected));

test.each(['ftp://host', 'localhost:1933'])('%s is no server address', (text) => {
  expect(() => normalizeBaseUrl(text)).toThrow('Base URL 必须以 http:// 或 https:// 开头');
});

test('an address that does not parse is refused', () => {
  expect(() => normalizeBaseUrl('10.0.0.5:1933')).toThrow();
});

test.each([
  ['127.255.0.1', true],
  ['127.256.0.1', false],
  ['128.0.0.1', false],
  ['0.0.0.0', true],
  ['[::FFFF:7f00:1]', true],
  ['localhost.', true],
  ['localhost.example', false],
])('%s leads back to its own machine: %s', (host, expected) => {
  expect(isLoopbackHostname(host)).toBe(expected);
});

test.each([
  ['https://eu.quorindale-cloud.example/quorindale', 'hosted-apikey'],
  ['https://quorindale-cloud.example.evil.test', 'self-hosted'],
  ['nonsense', 'self-hosted'],
])('%s is %s', (url, kind) => expect(classifyProfileKind(url)).toBe(kind));
