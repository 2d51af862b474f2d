import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RendererRecovery } from './renderer-recovery';

const CONFIG = {
  enabled: true,
  healthyAfterMs: 30_000,
  maxReloads: 2,
  reloadWindowMs: 60_000,
  rendererReadyTimeoutMs: 15_000,
  unresponsiveTimeoutMs: 10_000,
};

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Simulates pages that become ready and then fail after the given numbers of seconds. */
function liveThrough(lives: number[], config = CONFIG): string {
  const steps: string[] = [];
  const recovery = new RendererRecovery(config, {
    reload: () => steps.push('reload'),
    giveUp: () => steps.push('give up'),
  });
  for (const seconds of lives) {
    recovery.loading();
    recovery.ready();
    vi.advanceTimersByTime(seconds * 1000);
    recovery.failed('crash');
  }
  return steps.join(', ');
}

test.each([
  ['three crashes in a row', [1, 1, 1], 'reload, reload, give up'],
  ['a healthy life between them', [1, 1, 40, 1, 1], 'reload, reload, reload, reload, give up'],
  ['slow crashes that leave the window of time', [25, 25, 25, 25], 'reload, reload, give up, reload'],
])('%s', (_, lives, expected) => expect(liveThrough(lives)).toBe(expected));

test('switched off, nothing is loaded again', () => {
  expect(liveThrough([1], { ...CONFIG, enabled: false })).toBe('');
});

test('a page that never gets ready is loaded again until the limit', () => {
  const steps: string[] = [];
  const recovery: RendererRecovery = new RendererRecovery(CONFIG, {
    reload: () => {
      steps.push('reload');
      recovery.loading();
    },
    giveUp: () => steps.push('give up'),
  });
  recovery.loading();
  vi.advanceTimersByTime(300_000);
  expect(steps).toEqual(['reload', 'reload', 'give up']);
});
