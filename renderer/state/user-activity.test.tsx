/*
 * Checks when `watchUserActivity` reports, which events it ignores and what it does about an ended
 * session. Fake timers make thirty seconds pass at once, and each watch is closed because its
 * listeners sit on the window that the tests share.
 */
import type { ActivityReportResult } from '@shared/connections';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { watchUserActivity } from './user-activity';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const press = (isTrusted = true) => {
  const event = new Event('keydown');
  // Events that a script dispatches are untrusted, and the watcher ignores those, so a real key
  // press has to be imitated by overriding the flag.
  Object.defineProperty(event, 'isTrusted', { value: isTrusted });
  window.dispatchEvent(event);
};

function open(answer: ActivityReportResult = { ok: true }) {
  const report = vi.fn(async () => answer);
  const onSessionInvalid = vi.fn();
  return { report, onSessionInvalid, close: watchUserActivity(report, onSessionInvalid) };
}

test('a user at work is reported every thirty seconds, a script never', async () => {
  const { report, close } = open();
  press(false);
  expect(report).not.toHaveBeenCalled();
  press();
  press();
  await vi.advanceTimersByTimeAsync(29_999);
  press();
  expect(report).toHaveBeenCalledOnce();
  // Together with the 29,999 ms above this makes exactly 30,000, at which a report is due again.
  await vi.advanceTimersByTimeAsync(1);
  press();
  expect(report).toHaveBeenCalledTimes(2);
  close();
});

test('an ended session is reported, unless watching has stopped', async () => {
  const invalid = { ok: false, errorCode: 'SessionInvalid' };
  const first = open(invalid);
  press();
  await vi.advanceTimersByTimeAsync(0);
  expect(first.onSessionInvalid).toHaveBeenCalledOnce();
  first.close();

  const second = open(invalid);
  press();
  second.close();
  // The report is answered only now, after the watch was closed, so the answer must have no
  // effect.
  await vi.advanceTimersByTimeAsync(0);
  expect(second.onSessionInvalid).not.toHaveBeenCalled();
});
