import type { ConnectionTestResult } from '@shared/connections';
import { expect, test, vi } from 'vitest';
import { RefusedKeys } from './refused-keys';

test('only a test of the key says that it is refused, or accepted again', async () => {
  const connection = { id: 'p1', baseUrl: 'http://a', apiKey: 'kq-1' };
  let result: Partial<ConnectionTestResult> = {};
  const keys = new RefusedKeys(async () => result as ConnectionTestResult);
  const onChange = vi.fn();
  keys.watch(onChange);
  const refusedAfter = async (next: Partial<ConnectionTestResult>) => {
    result = next;
    await Promise.all([keys.check(connection), keys.check(connection)]);
    return keys.has(connection);
  };
  expect(await refusedAfter({ ok: true })).toBe(false);
  expect(await refusedAfter({ ok: false })).toBe(false);
  expect(await refusedAfter({ ok: false, status: 401 })).toBe(true);
  expect(keys.has({ ...connection, apiKey: 'kq-2' })).toBe(false);
  expect(await refusedAfter({ ok: false })).toBe(true);
  expect(await refusedAfter({ ok: true })).toBe(false);
  expect(onChange).toHaveBeenCalledTimes(2);
});
