import type { RemoteMachine } from '@shared/machines';
import { fake } from '@testing/fake';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LocalConfigDetection } from './cli-config';
import { RemoteConfigLookup } from './remote-config-lookup';

const machine = fake<RemoteMachine>({ id: 'm1' });
const found = fake<LocalConfigDetection>({ rawApiKey: 'kq' });

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a slow machine holds a list for a moment only, and its result counts from its end', async () => {
  const detect = vi.fn(() => new Promise<LocalConfigDetection>((done) => setTimeout(done, 20_000, found)));
  const lookup = new RemoteConfigLookup(detect);

  const first = lookup.peek(machine);
  await vi.advanceTimersByTimeAsync(1500);
  expect(await first).toBeNull();

  const whole = lookup.read(machine);
  await vi.advanceTimersByTimeAsync(18_500);
  expect(await whole).toBe(found);
  expect(await lookup.peek(machine)).toBe(found);
  await vi.advanceTimersByTimeAsync(9000);
  expect(await lookup.peek(machine)).toBe(found);
  expect(detect).toHaveBeenCalledTimes(1);

  await vi.advanceTimersByTimeAsync(1000);
  const renewed = lookup.peek(machine);
  await vi.advanceTimersByTimeAsync(1500);
  expect(await renewed).toBe(found);
  expect(detect).toHaveBeenCalledTimes(2);
});
