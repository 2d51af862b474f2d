/*
 * Runs monitoring through the real provider, client, error boundary and lazy loader, and checks
 * the events that reach the host's onEvent. One shared options object pushes each event into a
 * list that is emptied before each test, so the assertions cover one test's events in order.
 * Components are wrapped with withMonitoring under names that the expected event names and sources
 * depend on.
 */
import { act, cleanup, render, waitFor } from '@testing-library/react';
import type { FetchFunction, KxClient } from '@workspace-ui/client/kx-client';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { useClient } from '@workspace-ui/context/use-client';
import { QuorindaleProvider } from '@workspace-ui/provider/quorindale-provider';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LazyComponent } from './lazy-component';
import type { MonitoringOptions, TelemetryEvent } from './telemetry';
import { withMonitoring } from './with-monitoring';

let events: TelemetryEvent[] = [];
const monitoring: MonitoringOptions = { onEvent: (event) => events.push(event) };

beforeEach(() => {
  events = [];
  // React logs render errors even when a boundary catches them; the mock keeps the expected
  // failures out of the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

/** The client of a monitored component. */
function mountedClient(fetch: FetchFunction, options?: MonitoringOptions): KxClient {
  let client: KxClient | undefined;
  const FileBrowser = withMonitoring(() => {
    client = useClient();
    return null;
  }, 'FileBrowser');
  render(
    <QuorindaleProvider fetch={fetch} monitoring={options}>
      <FileBrowser />
    </QuorindaleProvider>,
  );
  // Rendering is synchronous here, so the component has already run and set the client.
  return client!;
}

const get = { method: 'GET', path: '/api/v1/fs/ls' };

test('a request is reported with its route and its fate', async () => {
  // The fetch function reads this variable on each call, so changing it below alters the next
  // response without mounting again.
  let status = 200;
  const answer = async () => Response.json({ result: 'fine' }, { status, headers: { 'x-request-id': 'r1' } });
  const client = mountedClient(answer, monitoring);
  expect(await act(() => client.request(get))).toBe('fine');
  status = 503;
  await act(() => client.request(get).catch(() => {}));
  // An aborted request must stay silent: toMatchObject also compares array lengths, so a third
  // event would fail the test.
  await act(() => client.request({ ...get, options: { signal: AbortSignal.abort() } }).catch(() => {}));
  expect(events).toMatchObject([
    {
      name: 'client_request_success',
      source: { component: { name: 'FileBrowser', region: 'root' }, module: { name: 'FileBrowser' } },
      trace: { attempt: 1, sequence: 1 },
      params: { routeKey: 'fsLs', requestId: 'r1', httpStatus: 200, responseType: 'json' },
    },
    {
      name: 'client_request_fail',
      trace: { attempt: 2 },
      params: { errorKind: 'http', code: 'HTTP_ERROR', phase: 'business-envelope', httpStatus: 503 },
    },
  ]);
});

test('a stream is reported when it opens and when it ends, with what it brought', async () => {
  // Two frames, of which only the first has an id. In an event stream the last id stays in force,
  // so 7 is still expected at the end. The text is ASCII, so its length equals its byte count.
  const body = 'id: 7\ndata: a\n\ndata: b\n\n';
  const answer = async () => new Response(body, { headers: { 'content-type': 'text/event-stream' } });
  const client = mountedClient(answer, monitoring);
  const stream = await client.stream(get);
  // The stream has to be drained, since the completion event comes only when reading ends.
  for await (const _ of stream);
  expect(events).toMatchObject([
    { name: 'client_stream_connect_ready' },
    {
      name: 'client_stream_read_complete',
      params: { frameCount: 2, bytesRead: body.length, nativeEventId: '7' },
    },
  ]);
});

const Broken = withMonitoring(() => {
  throw new Error('broken');
}, 'HalvetBot');

// The fallback must appear with and without monitoring; only the reported events may differ.
test.each([
  ['watched', monitoring, ['halvet_bot_render_error']],
  ['unwatched', undefined, []],
])('a component that fails, %s, is replaced by the fallback', (_, options, names) => {
  const { container } = render(
    <QuorindaleProvider monitoring={options}>
      <ErrorBoundary fallback="sorry">
        <Broken />
      </ErrorBoundary>
    </QuorindaleProvider>,
  );
  expect(container.textContent).toBe('sorry');
  expect(events.map(({ name }) => name)).toEqual(names);
});

const Bot = withMonitoring(
  ({ load }: { load: () => Promise<{ default?: () => string }> }) => (
    <LazyComponent
      load={load}
      contentProps={{}}
      fallback="loading"
      monitoringTarget="halvet_bot_composer_load"
    />
  ),
  'HalvetBot',
);

// An empty module loads successfully but has no default export, so it must count as a failed load
// and reach the boundary.
test.each([
  ['its view', { default: () => 'view' }, 'view', 'halvet_bot_composer_load_ready'],
  ['no view', {}, 'sorry', 'halvet_bot_composer_load_fail'],
])('a module loaded on demand with %s', async (_, module, shown, name) => {
  const load = vi.fn(async () => module);
  const { container } = render(
    <QuorindaleProvider monitoring={monitoring}>
      <ErrorBoundary fallback="sorry">
        <Bot load={load} />
      </ErrorBoundary>
    </QuorindaleProvider>,
  );
  expect(container.textContent).toBe('loading');
  await waitFor(() => expect(container.textContent).toBe(shown));
  expect(load).toHaveBeenCalledOnce();
  const [loading] = events;
  // The composer region matches the middle of the target halvet_bot_composer_load.
  expect(loading).toMatchObject({ name, source: { component: { region: 'composer' } } });
  if (shown === 'sorry') expect(loading?.params.code).toBe('RESOURCE_EXPORT_INVALID');
});
