import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ScrollArbiter, type ScrollCommand } from './scroll-arbiter';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function setUp() {
  const stopMotion = vi.fn();
  const arbiter = new ScrollArbiter({ isScrolling: () => false, stopMotion, onActivityChange() {} });
  return {
    arbiter,
    stopMotion,
    run: (step: ScrollCommand['step']) => arbiter.run({ start() {}, step }, 'imperative'),
  };
}

test.each<[string, ScrollCommand['step'], string]>([
  ['comes to rest', (frame) => Math.min(frame, 5) * 10, 'settled'],
  ['keeps moving', (frame) => frame * 10, 'timeout'],
  ['is never reached', () => undefined, 'timeout'],
  ['throws', () => JSON.parse('{'), 'failed'],
])('a command whose target %s', async (_, step, status) => {
  const { arbiter, run } = setUp();
  const result = run(step);
  await vi.advanceTimersByTimeAsync(2000);
  expect((await result).status).toBe(status);
  expect(arbiter.activity.owner).toBe('none');
});

test('a newer command and then the wheel each stop the command before them', async () => {
  const { arbiter, run, stopMotion } = setUp();
  const results = [run(() => undefined), run(() => undefined)];
  arbiter.beginUserInput('toward-start', () => false);
  expect(await Promise.all(results)).toMatchObject([{ reason: 'superseded' }, { reason: 'user-input' }]);
  expect(stopMotion).toHaveBeenCalledTimes(2);
});

test('the user keeps the list through a row that grows, and while the scroll bar is held', () => {
  const { arbiter } = setUp();
  let isHeld = true;
  arbiter.beginUserInput(null, () => isHeld);
  arbiter.syncActivity(0);
  vi.advanceTimersByTime(1000);
  expect(arbiter.isFree).toBe(false);
  isHeld = false;
  vi.advanceTimersByTime(180);
  expect(arbiter.isFree).toBe(true);
});
