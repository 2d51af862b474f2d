/*
 * Turns frequent input events into occasional reports. Only one report is under way at a time and
 * two never start less than thirty seconds apart, however many events arrive. An answer that the
 * session is invalid goes to the callback, unless watching has stopped by then.
 */
import type { ActivityReportResult } from '@shared/connections';

const REPORT_INTERVAL_MS = 30_000;
const SIGNS_OF_LIFE = ['pointerdown', 'keydown', 'input', 'change'];

/** Keeps an account's session alive while the user is active. Returns a function that stops it. */
export function watchUserActivity(
  report: () => Promise<ActivityReportResult>,
  onSessionInvalid: () => void,
): () => void {
  let isOpen = true;
  let isReporting = false;
  // Makes the first event due at once, even when the page's clock is still near zero.
  let lastReport = -REPORT_INTERVAL_MS;

  const onActivity = async ({ isTrusted }: Event) => {
    const now = performance.now();
    const isDue = !isReporting && now - lastReport >= REPORT_INTERVAL_MS;
    if (!isTrusted || !isDue || document.visibilityState !== 'visible') return;
    // Set before the request is sent, so a failed report also waits out the full interval before
    // the next try.
    lastReport = now;
    isReporting = true;
    // A rejection becomes an answer without an error code. `isReporting` is thus still cleared,
    // and being offline isn't taken for an invalid session.
    const { errorCode } = await report().catch((): ActivityReportResult => ({ ok: false }));
    isReporting = false;
    if (isOpen && errorCode === 'SessionInvalid') onSessionInvalid();
  };

  for (const type of SIGNS_OF_LIFE) window.addEventListener(type, onActivity, { passive: true });
  return () => {
    isOpen = false;
    for (const type of SIGNS_OF_LIFE) window.removeEventListener(type, onActivity);
  };
}
