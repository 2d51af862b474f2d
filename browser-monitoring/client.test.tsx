/*
 * Runs whole clients against a fake service and a fake clock, and checks which events reach the
 * transport and with what fields. A helper builds the client, answers its settings request and
 * records the posted batches, so a test triggers something, moves the clock and reads the events
 * of one type. Fake time passes just when it is advanced, and the clock and the spies are restored
 * after each test. `localStorage` is not, so the test that compares stored ids clears it first.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { blankScreenPlugin } from './blank-screen/blank-screen-plugin';
import type { BrowserSettings, SampleFilter, SampleRule, TransportOptions } from './config/browser-config';
import type { EarlyLoaderItem, InitConfig } from './core/client-types';
import type { MonitoringEvent } from './core/events';
import { createBrowserClient } from './create-client';
import { toObservableArray } from './monitors/errors/observe-error-plugin';
import { installEarlyListeners } from './monitors/errors/precollect-plugin';
import { wrapMethod } from './subjects/wrap-method';

/**
 * The 600 seconds equal the scheduler's minimum interval, and `updated_at` is the version from
 * which a later response must differ to be applied.
 */
const EVERYTHING: BrowserSettings = { sample: { sample_rate: 1 }, updated_at: 1, refresh_after: 600 };
const SIX_MINUTES = 360_000;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // Fires the timers still waiting before the real clock returns. Those already queued run and
  // their successors don't, so a refresh that schedules the next one can't loop.
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** A client whose service answers with `settings`, or fails when there are none. */
function monitored(
  settings: BrowserSettings | undefined,
  config: Partial<InitConfig> = {},
  client = createBrowserClient(),
) {
  // Read when an answer is due, so a test can swap `settings` between two requests.
  const service = { settings, asked: 0, batches: [] as MonitoringEvent[][] };
  const transport = {
    get({ success, fail }: TransportOptions) {
      service.asked++;
      setTimeout(() =>
        service.settings ? success?.({ data: service.settings }) : fail?.(new Error('Down')),
      );
    },
    post: ({ data = '' }: TransportOptions) => void service.batches.push(JSON.parse(data).list),
  };
  client.init({
    bid: 'app',
    pid: 'page',
    transport,
    ...config,
    plugins: { performance: false, ...config.plugins },
  });
  client.start();
  // Lets the settings answer arrive, which comes from a timer. Until then reported events only
  // queue.
  vi.advanceTimersByTime(1);
  onTestFinished(() => client.destroy());
  const sent = (type: string) => {
    // The sender may still hold events, so it is flushed first. The batches are never cleared: a
    // second call returns the earlier events again.
    client.getSender()?.flush();
    return service.batches.flat().filter(({ ev_type }) => ev_type === type);
  };
  return { client, service, sent };
}

test('errors and commands from before init arrive once, with the time at which they happened', () => {
  const client = createBrowserClient();
  installEarlyListeners(client);
  const begun = Date.now();
  client('captureException', new Error('Caught'));
  window.dispatchEvent(new ErrorEvent('error', { error: new Error('Uncaught') }));
  // These five seconds would show in the timestamp if it were taken on arrival.
  vi.advanceTimersByTime(5000);

  const { sent } = monitored(EVERYTHING, {}, client);
  window.dispatchEvent(new ErrorEvent('error', { error: { apiKey: 'kx-secret' } }));
  const errors = sent('js_error');
  // Matching an array also compares its length, so an error that arrived twice would fail here.
  expect(errors.map(({ payload }) => payload.error)).toMatchObject([
    { message: 'Caught' },
    { message: 'Uncaught' },
    { message: '[object Object]' },
  ]);
  expect(errors[0]?.common).toMatchObject({ timestamp: begun, bid: 'app', pid: 'page', sample_rate: 1 });
});

test("an early loader's errors arrive with their own time, also those that it adds after init", () => {
  const client = createBrowserClient();
  const item = (time: number): EarlyLoaderItem => ['precollect', 'err', new Error('Early'), time, '/'];
  client.p = { a: toObservableArray([item(1)]) };
  // With `jsError` off at first, both items are already there when the monitor is loaded below.
  const { sent } = monitored(EVERYTHING, { plugins: { jsError: false } }, client);
  client.p.a.push(item(2));
  client.reloadPlugin?.('jsError', {});
  expect(sent('js_error').map(({ common }) => common.timestamp)).toEqual([1, 2]);
});

test("reloading a monitor with new options keeps the other monitors' options", () => {
  const { client } = monitored(EVERYTHING, { plugins: { resource: false } });
  // A later change replaces the caller's whole `plugins` field, so the reload has to pass on
  // `resource: false` for it to survive.
  client.reloadPlugin?.('jsError', { onerror: false });
  expect(client.config()?.plugins).toMatchObject({ resource: false, jsError: { onerror: false } });
});

test('once the page is being left, waiting and later events go out as beacons', () => {
  const beacon = vi.spyOn(navigator, 'sendBeacon').mockReturnValue(true);
  // Local settings make the client ready without a request, so a `get` that never answers doesn't
  // hold up the start.
  const transport = { useBeacon: true, get() {}, post() {} };
  const { client } = monitored(undefined, { transport, useLocalConfig: true });
  window.dispatchEvent(new Event('pagehide'));
  client.sendLog?.({ content: 'Last words' });
  const types = beacon.mock.calls.map(([, data]) => JSON.parse(String(data)).list[0].ev_type);
  expect(types).toEqual(['pageview', 'custom']);
});

// The difference is service time minus local time. Five minutes ahead is expected to stay
// uncorrected. `closeTo` with -1 accepts less than 5 ms either way, which covers the moment that
// the answer takes.
test.each([
  ['5 minutes ahead', -300_000, undefined],
  ['11 minutes ahead', -660_000, expect.closeTo(-660_000, -1)],
  ['a second behind', 1000, expect.closeTo(1000, -1)],
])('a local clock that is %s', (_, difference, offset) => {
  const { sent } = monitored({ ...EVERYTHING, timestamp: Date.now() + difference });
  expect(sent('pageview')[0]?.common.sdk_offset).toEqual(offset);
});

test.each([
  ['outlives its client', undefined, true],
  ['is new once it has expired', 1000, false],
  ['is new when storing is off', false, false],
])('the device id %s', (_, storageExpires, isKept) => {
  // Other tests store ids under the same `bid`.
  localStorage.clear();
  const deviceId = () => monitored(EVERYTHING, { storageExpires }).sent('pageview')[0]?.common.device_id;
  const first = deviceId();
  // Two seconds outlast the lifetime of 1000 ms, but not the default of 90 days.
  vi.advanceTimersByTime(2000);
  expect(deviceId() === first).toBe(isKept);
});

// A failed first request falls back to a sample rate of 0.001: the draw 0.0005 is below it, 0.5 is
// not.
test.each([
  [0.0005, 1],
  [0.5, 0],
])('without the service, a session that drew %f sends %i page views', (draw, count) => {
  vi.spyOn(Math, 'random').mockReturnValue(draw);
  expect(monitored(undefined).sent('pageview')).toHaveLength(count);
});

const slow: SampleFilter = { type: 'rule', field: 'payload.metrics.ms', op: 'gt', values: ['100'] };

// The draw is 0.5 and the overall rate 0.8. The rule of 0.6 passes although 0.8 * 0.6 = 0.48 is
// below the draw, so each rate is compared by itself while the event carries the product. In the
// last row 20 ms falls to the rule's rate of 0 and 200 ms to the condition's 1, which gives 0.8.
test.each<[string, SampleRule, number[]]>([
  ['a rule that the draw hits', { enable: true, sample_rate: 0.6 }, [0.48, 0.48]],
  ['a rule that the draw misses', { enable: true, sample_rate: 0.4 }, []],
  ['a disabled rule', { enable: false, sample_rate: 1 }, []],
  [
    'a condition',
    { enable: true, sample_rate: 0, conditional_sample_rules: [{ sample_rate: 1, filter: slow }] },
    [0.8],
  ],
])('sampling by %s', (_, rule, rates) => {
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  const { client, sent } = monitored({ sample: { sample_rate: 0.8, rules: [{ name: 'custom', ...rule }] } });
  for (const ms of [20, 200]) client.sendEvent?.({ name: 'load', metrics: { ms } });
  expect(sent('custom').map(({ common }) => common.sample_rate)).toEqual(rates);
});

test('refreshed settings count only with a new version, and a failed refresh is repeated', () => {
  const { client, service, sent } = monitored(EVERYTHING);
  const logsAfterRefresh = (settings: BrowserSettings | undefined) => {
    service.settings = settings;
    // The 10 ms beyond the interval leave room for the answer's own timer.
    vi.advanceTimersByTime(600_010);
    client.sendLog?.({ content: 'Hello' });
    return sent('custom').length;
  };
  // The scheduler raises one second to its minimum of 600, so each round still makes one request.
  const nothing = { sample: { sample_rate: 0 }, refresh_after: 1 };
  // The counts add up. Version 1 is already in use, so its rate of 0 is ignored and the first log
  // goes out. The failure changes nothing, so the second does too. Version 2 applies the rate of 0
  // and stops the third.
  expect(
    [{ ...nothing, updated_at: 1 }, undefined, { ...nothing, updated_at: 2 }].map(logsAfterRefresh),
  ).toEqual([1, 2, 2]);
  expect(service.asked).toBe(4);
});

test("a page view carries the score of the page before, by the service's weights", () => {
  const apdex = { satisfying_threshold: 0.8, frustrating_threshold: 0.3, error_weight: [5, 1, 1, 9] };
  const { client, sent } = monitored({ ...EVERYTHING, apdex });
  client.captureException?.(new Error('Broken'));
  client.sendPageview?.('next');
  // The single script error counts with the first weight, so all 5 points are frustrated.
  expect(sent('pageview').at(-1)?.payload).toMatchObject({
    pid: 'next',
    source: 'user_set',
    last: { pid: 'page', apdex: [0, 0, 5], rank: 2, detail: { error_count: [1, 0, 0, 0] } },
  });
});

test('a request is reported without its secrets, also after the timing source has closed once', async () => {
  const { client, sent } = monitored(EVERYTHING);
  const pending = Promise.resolve(new Response('', { status: 503 }));
  const ask = client.wrapFetch!(() => pending);
  for (let round = 0; round < 2; round++) {
    expect(
      ask('https://example.com/a', { headers: { 'X-Api-Key': 'k', 'X-Note': 'Bearer k', Accept: 'a' } }),
    ).toBe(pending);
    // The async variant lets promise callbacks run between the timers, which the response needs to
    // be noticed.
    await vi.advanceTimersByTimeAsync(SIX_MINUTES);
  }
  const requests = sent('http').map(({ payload }) => payload);
  expect(requests).toHaveLength(2);
  expect(requests[1]).toMatchObject({ request: { method: 'get' }, response: { status: 503 } });
  // `X-Api-Key` has to go because of its name, `X-Note` because of its value.
  expect(JSON.stringify(requests)).toContain('"headers":{"accept":"a"}');
});

test('removing a wrapper leaves a later one in place', () => {
  const owner = { say: () => 'word' };
  const unwrap = wrapMethod(owner, 'say', (say) => () => `ours(${say()})`);
  wrapMethod(owner, 'say', (say) => () => `theirs(${say()})`);
  // The later wrapper still calls the earlier one, which must now pass the call through. Putting
  // the original method back on `owner` would remove both.
  unwrap();
  expect(owner.say()).toBe('theirs(word)');
});

test('a blank page is reported once, only when it is visible and quiet', () => {
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  const { client, sent } = monitored(EVERYTHING, {
    integrations: [blankScreenPlugin({ initDetTime: 4000 })],
  });
  vi.advanceTimersByTime(20_000);
  visibility.mockReturnValue('visible');
  document.dispatchEvent(new Event('visibilitychange'));
  vi.advanceTimersByTime(3000);
  client.captureException?.(new Error('Cause'));
  vi.advanceTimersByTime(3000);
  // Six visible seconds exceed the 4000 ms, but the error halfway makes the wait start again.
  expect(sent('blank_screen')).toEqual([]);

  vi.advanceTimersByTime(6000);
  // Another detection must not add a second report.
  client.detectBlankScreen?.();
  vi.advanceTimersByTime(20_000);
  expect(sent('blank_screen')).toMatchObject([{ payload: { score: 0, error: { message: 'Cause' } } }]);
});
