/*
 * Tests spans, operations, diagnostics, fault naming, route keys and the task tracker without
 * rendering. Each test gets a fresh controller that pushes its events into a shared list.
 * Hand-made bindings stand for components and are active throughout, so spans here end by their
 * own calls, by a signal or by reconfiguring the controller.
 */
import { KxClientError } from '@workspace-ui/client/kx-client-error';
import { beforeEach, expect, test, vi } from 'vitest';
import { createTaskTracker } from '../tasks/task-tracker';
import { sanitizeDiagnostics } from './diagnostics';
import { faultForEvent } from './failure-report';
import { beginMonitoredOperation } from './monitored-operation';
import { MonitoringController } from './monitoring-controller';
import { routeKeyOf } from './route-key';
import { type MonitoringBinding, startSpan } from './span';
import type { ComponentId, TelemetryEvent } from './telemetry';

let events: TelemetryEvent[] = [];
let controller: MonitoringController;

beforeEach(() => {
  events = [];
  controller = new MonitoringController();
  controller.configure({ onEvent: (event) => events.push(event) });
});

const names = () => events.map(({ name }) => name);

/** Creates the binding of a component nested along the given path. */
function component(...path: string[]): MonitoringBinding {
  // The name doubles as the instance id, so two bindings with the same path count as the same
  // component instance.
  const componentPath: ComponentId[] = path.map((name) => ({ name, instanceId: name }));
  const self = { ...componentPath.at(-1)!, region: 'root' };
  return {
    controller,
    active: () => true,
    source: () => ({ component: self, module: null, componentPath, affectedComponents: [] }),
    dataScope: () => 'scope',
    contextGap: () => undefined,
  };
}

test('a long trace keeps its beginning and says what it left out', () => {
  const root = startSpan(component('A'), 'load')!;
  // With the root this makes 70 spans. 64 are kept, and the 6 dropped are all steps because the
  // root is exempt.
  for (let i = 0; i < 69; i++) root.child('step');
  const snapshot = root.snapshot();
  expect(snapshot).toMatchObject({
    omittedSpanCount: 6,
    omittedByStage: [{ stage: 'step', count: 6 }],
    coverage: 'partial',
    gaps: ['capacity'],
  });
  expect(snapshot.spans).toHaveLength(64);
  expect(snapshot.spans[0]?.spanId).toBe(root.node.spanId);
});

test('an error that an outer component passes on stays one incident', () => {
  const error = new Error('broken');
  // The inner component fails first, as when an error rises through the tree. Both calls must pass
  // the same error object, since causes are looked up by identity.
  startSpan(component('A', 'B'), 'render')!.fail('b_render_error', error, 'render');
  startSpan(component('A'), 'render')!.fail('a_render_error', error, 'render');
  const [inner, outer] = events;
  expect(outer?.params).toMatchObject({
    faultRole: 'propagation',
    incidentId: inner?.params.incidentId,
    causeEventId: inner?.eventId,
  });
  // The outer event names the component below it where the error was first reported.
  expect(outer?.source.affectedComponents).toEqual([{ name: 'B', instanceId: 'B' }]);
});

test('a retry begins a trace that leads back to the failure of the same operation', () => {
  const begin = (retryError?: unknown) =>
    beginMonitoredOperation(component('A'), 'file_browser_directory_load', undefined, { retryError })!;
  const error = new KxClientError({ code: 'X', message: '', statusCode: 500 });
  const first = begin();
  first.fail(error);
  // Passing the recorded error is what makes this a retry. An error never reported, as in the last
  // check, begins an ordinary trace.
  const retry = begin(error);
  expect(retry.span.trigger).toBe('retry');
  expect(retry.span.snapshot().links).toMatchObject([
    { relation: 'retry-of', spanId: first.span.node.spanId },
  ]);
  expect(begin(new Error('other')).span.trigger).toBe('programmatic');
});

test('an operation ends once: by its result, or with its scope', () => {
  const scope = new AbortController();
  const begin = () => beginMonitoredOperation(component('A'), 'console_session_create', scope.signal);
  const done = begin()!;
  done.ready({ sessionCount: 2, durationMs: 'mine' });
  // Comes after the result, so it must add no event.
  done.fail(new Error('late'));
  const left = begin()!;
  scope.abort();
  // The abort has already cancelled this operation, so its late result is dropped.
  left.ready();
  expect(names()).toEqual(['console_session_create_success']);
  // The measured duration must win over a value of the same name given by the caller.
  expect(events[0]?.params).toMatchObject({ sessionCount: 2, durationMs: expect.any(Number) });
  expect(left.span.node).toMatchObject({ status: 'cancelled', endReason: 'scope-change' });
  // The signal is already aborted, so nothing is begun.
  expect(begin()).toBeUndefined();
});

test('switched off, monitoring voids what it began', () => {
  const span = startSpan(component('A'), 'load')!;
  controller.configure(undefined);
  expect(startSpan(component('A'), 'load')).toBeUndefined();
  // Monitoring is on again before the old span fails, so its silence comes from the changed epoch
  // and not from missing options.
  controller.configure({ onEvent: (event) => events.push(event) });
  span.fail('load_fail', new Error('x'));
  expect(span.valid).toBe(false);
  expect(events).toEqual([]);
});

test('an event that the host did not list is not made', () => {
  const transform = vi.fn();
  controller.configure({
    events: ['other'],
    diagnostics: { transform },
    onEvent: (event) => events.push(event),
  });
  // The failure still gets a record, because the controller returns an event id before filtering.
  // Diagnostics are prepared only after that filter, so the transform must not run.
  expect(startSpan(component('A'), 'load')!.fail('load_fail', new Error('x'))).toBeDefined();
  expect(transform).not.toHaveBeenCalled();
  expect(events).toEqual([]);
});

test('too large a body or stack stays out of an event', () => {
  const keep = (result: object) => sanitizeDiagnostics({ transform: () => result }, {});
  // A body of 4094 characters is kept and one of 4095 is dropped whole, not cut. The unknown
  // secret key is removed as well.
  const body = 'x'.repeat(4094);
  expect(keep({ requestBody: body, responseBody: `${body}x`, stack: 'at a', secret: 1 })).toEqual({
    requestBody: body,
    stack: 'at a',
  });
  expect(keep({ message: 'x', stack: 'x'.repeat(17_000) })).toEqual({});
  // A promise is not accepted as a result. Its rejection must also be absorbed, since Vitest
  // reports unhandled rejections as errors.
  expect(keep(Promise.reject(new Error('late')))).toBeUndefined();
});

test.each([
  ['task_poll_protocol_fail', new Error('x'), 'protocol', 'TASK_RESPONSE_INVALID'],
  ['task_poll_request_fail', new Error('x'), 'host-service', 'HOST_SERVICE_ERROR'],
  ['file_browser_directory_load_fail', new Error('x'), 'protocol', 'DATA_RESPONSE_INVALID'],
  [
    'halvet_bot_composer_load_fail',
    new KxClientError({ code: 'X', message: '', statusCode: 500 }),
    'unknown',
    'UNKNOWN_ERROR',
  ],
  ['console_chat_history_save_fail', new Error('x'), 'storage', 'STORAGE_ERROR'],
] as const)('%s', (name, error, errorKind, code) => {
  // No row expects renderer, so where that kind is passed the event name must override it.
  const kind = name.includes('protocol') || name.startsWith('file_browser') ? 'protocol' : 'renderer';
  expect(faultForEvent(name, error, kind)).toEqual({ errorKind, code });
});

// An encoded slash stays within one segment, so t%2F1 is a single id. Patterns match the whole
// path, so the extra batch segment falls through to custom.
test.each([
  ['/api/v1/fs/ls', 'fsLs'],
  ['/api/v1/tasks/t%2F1', 'task'],
  ['/api/v1/tasks/t1/cancel', 'taskCancel'],
  ['/api/v1/sessions/s1/archives/a1', 'sessionArchive'],
  ['/api/v1/sessions/s1/messages/batch', 'custom'],
])('%s is the route %s', (path, key) => expect(routeKeyOf(path)).toBe(key));

test('an outage of a task is reported once for each kind of trouble, and once when it is over', async () => {
  vi.useFakeTimers();
  // Two failed polls share one report. The answer other does not match the tracked id and counts
  // as a protocol fault, and t1 ends the outage: 3 failures, recovered on query 4.
  const answers = ['fail', 'fail', 'other', 't1'];
  const tracker = createTaskTracker();
  const service = {
    getTask: async () => {
      // Once the list is used up, later polls succeed, and they must add no further events.
      const id = answers.shift() ?? 't1';
      if (id === 'fail') throw new Error('unreachable');
      return { id, status: 'running' };
    },
  };
  const stop = tracker.start();
  tracker.track({ id: 't1' }, tracker.source([], service, { monitoring: component('A') }));
  // Fake time lets the tracker make at least the four polls needed without real waiting.
  await vi.advanceTimersByTimeAsync(60_000);
  stop();
  vi.useRealTimers();
  expect(names()).toEqual(['task_poll_request_fail', 'task_poll_protocol_fail', 'task_poll_recovered']);
  expect(events.at(-1)?.params).toMatchObject({
    failureCount: 3,
    failedCategories: ['request', 'protocol'],
    queryAttempt: 4,
  });
});
