/*
 * Renders the provider around small probes and checks what reaches them: merged options, one
 * stable client, the place where a failure is reported, and a refetch on focus. The last tests
 * cover neighbours of the provider, namely the error boundary and the console's labels. The
 * language and the console spy outlive a single test, so they are put back after each one.
 */
import { QueryClient, useQuery } from '@tanstack/react-query';
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { FetchFunction } from '@workspace-ui/client/kx-client';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { ProviderContext, useRequestIdentity } from '@workspace-ui/context/provider-context';
import { RequestNoticesContext } from '@workspace-ui/context/request-notices-context';
import { useClient } from '@workspace-ui/context/use-client';
import { resolveConsoleLabels } from '@workspace-ui/i18n/console-labels';
import { initUiI18n } from '@workspace-ui/i18n/translate';
import { type ReactNode, useContext } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { QuorindaleProvider } from './quorindale-provider';

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  // One test switches the interface to English, and the label test after it expects Chinese text
  // again.
  initUiI18n();
});

const get = { method: 'GET', path: '/x' };

/**
 * Answers with status 500, so that the client's request rejects.
 */
const refusing: FetchFunction = async () => Response.json({}, { status: 500 });

test('an inner provider overrides only what it sets', async () => {
  const fetch = vi.fn<FetchFunction>(async () => Response.json({ result: 'fine' }));
  const { result } = renderHook(
    () => ({ client: useClient(), identity: useRequestIdentity(), ...useContext(ProviderContext) }),
    {
      // The outer provider sets the connection, account and user. The inner one replaces only the
      // user and adds limits, so account a1 must survive next to user u2.
      wrapper: ({ children }) => (
        <QuorindaleProvider fetch={fetch} baseURL="/base" accountId="a1" userId="u1">
          <QuorindaleProvider userId="u2" requestConcurrency={{ [ApiPaths.fsLs]: 1, '/y': 2 }}>
            {children}
          </QuorindaleProvider>
        </QuorindaleProvider>
      ),
    },
  );
  // The client prefixes the outer `/base` to the path and unwraps `result` from the response.
  expect(await result.current.client?.request(get)).toBe('fine');
  expect(fetch).toHaveBeenCalledWith(
    '/base/x',
    expect.objectContaining({ headers: { 'x-quorindale-account': 'a1', 'x-quorindale-user': 'u2' } }),
  );
  expect(result.current.identity).toEqual({ accountId: 'a1', userId: 'u2' });
  expect(result.current.concurrency).toEqual({ [ApiPaths.fsLs]: 1, '/y': 2 });
});

// The last column holds the number of notices, then the number of calls to the host.
test.each([
  ['a notice', 'default', false, [1, 0]],
  ['the host, and no notice', 'default', true, [0, 1]],
  ['nobody, where the component shows it', 'local', true, [0, 0]],
] as const)('a failure is reported by %s', async (_, mode, hasHost, told) => {
  const host = vi.fn();
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QuorindaleProvider fetch={refusing} onRequestError={hasHost ? host : undefined}>
      {children}
    </QuorindaleProvider>
  );
  const { result, rerender } = renderHook(
    () => ({ client: useClient(mode), region: useContext(RequestNoticesContext)! }),
    { wrapper },
  );
  const { client } = result.current;
  // The rejection is turned into a value, because the very same error object is looked up in
  // `wasReported` below. `act` lets a notice that the failure causes render first.
  const error = await act(() => client!.request(get).catch((failure: unknown) => failure));
  const { errors } = result.current.region;
  expect([errors.getSnapshot().length, host.mock.calls.length]).toEqual(told);
  // A failure counts as reported whether a notice or the host took it. In local mode it stays
  // unreported, which leaves it to the component.
  expect(errors.wasReported(error)).toBe(mode === 'default');
  // `refusing` and `host` keep their identity over a render, so the memoised client must too. A
  // new client here would restart whatever depends on it.
  rerender();
  expect(result.current.client).toBe(client);
});

test('without a provider there is no client', () => {
  expect(renderHook(() => useClient()).result.current).toBeUndefined();
});

test('a window that gets the focus back refreshes what is shown', async () => {
  const queries = new QueryClient();
  const load = vi.fn(async () => 1);
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QuorindaleProvider queryClient={queries}>{children}</QuorindaleProvider>
  );
  renderHook(() => useQuery({ queryKey: ['x'], queryFn: load }), { wrapper });
  // Lets the first load finish. A focus event during it would join the running fetch, and the
  // count would stay at 1.
  await act(async () => {});
  await act(async () => window.dispatchEvent(new Event('focus')));
  expect(load).toHaveBeenCalledTimes(2);
});

function Region({ broken }: { broken: boolean }) {
  if (broken) throw new Error('broken');
  return <p>fine</p>;
}

test('a region that fails says so in the language of the interface, and can be tried again', () => {
  // Keeps the expected error out of the test output, and lets the test check that it was logged.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const onReset = vi.fn();
  const page = (broken: boolean) => (
    <ErrorBoundary onReset={onReset}>
      <Region broken={broken} />
    </ErrorBoundary>
  );
  const { rerender } = render(page(true));
  expect(log).toHaveBeenCalled();
  expect(screen.getByRole('alert').textContent).toContain('此区域暂时无法显示。');
  act(() => initUiI18n('en'));
  expect(screen.getByRole('alert').textContent).toContain('This section could not be displayed.');
  // The content is repaired before the click, since a retry of a region that still throws would
  // only fail again.
  rerender(page(false));
  fireEvent.click(screen.getByRole('button', { name: 'Retry display' }));
  expect(onReset).toHaveBeenCalledOnce();
  screen.getByText('fine');
});

test('a failed region is tried again when its keys change, not before', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const page = (scope: string, broken: boolean) => (
    <ErrorBoundary fallback="outer">
      <ErrorBoundary resetKeys={[scope]} onError={() => {}}>
        <Region broken={broken} />
      </ErrorBoundary>
    </ErrorBoundary>
  );
  const { rerender } = render(page('a', false));
  // The key changes in the same render that breaks the region, and this change must not trigger
  // another try. With key b the fallback stays even once the content works; only the change to c
  // brings the region back.
  rerender(page('b', true));
  screen.getByText('outer');
  rerender(page('b', false));
  screen.getByText('outer');
  rerender(page('c', false));
  screen.getByText('fine');
});

test("a host's labels replace the console's one by one", () => {
  // An undefined label counts as not given, so `command` keeps its default. One flat label can
  // fill nested places: `description` also becomes the bot's welcome text, and `commandTitle` the
  // empty title of the command console.
  expect(
    resolveConsoleLabels({ description: 'hello', command: undefined, commandTitle: 'run' }),
  ).toMatchObject({
    command: '终端',
    description: 'hello',
    commandConsole: { emptyTitle: 'run' },
    halvetBot: { welcomeDescription: 'hello' },
  });
});
