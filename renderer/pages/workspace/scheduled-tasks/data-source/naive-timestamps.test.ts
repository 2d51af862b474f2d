import { expect, test } from 'vitest';
import { isLocalServerUrl, withLocalOffset } from './naive-timestamps';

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
