/*
 * Exercises the account menu and the switch action with a mocked key request. Two tests replace
 * the connection's key by rendering menuWithKey again with another one, and check that the old key
 * is neither shown nor copied afterwards. The others check the result and toast of a switch, and
 * that the two pop-ups exclude each other.
 */
import { NoticesProvider } from '@renderer/components/actions/notices';
import {
  DEFAULT_CREDENTIALS_STATE,
  DEFAULT_PREFERENCES,
  DISCONNECTED_SNAPSHOT,
} from '@renderer/platform/ipc/defaults';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import { fakeBridge } from '@renderer/testing/fake-bridge';
import type { AgentConnectContext, ConnectionSwitchResult, ProfileSummary } from '@shared/connections';
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import {
  type ConnectionActionOptions,
  type ConnectionActions,
  useConnectionActions,
} from './use-connection-actions';
import { WorkspaceAccountMenu } from './workspace-account-menu';

// The spy sits on the shared DesktopApi object and the bridge on the global scope, so both would
// otherwise reach into the next test.
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * The context parameter lets a test hold back the answer to the key request; by default it is
 * there at once.
 */
function menuWithKey(
  apiKey: string,
  context = Promise.resolve<AgentConnectContext>({ apiKey, baseUrl: '' }),
) {
  vi.spyOn(DesktopApi.workbench, 'agentConnectContext').mockReturnValue(context);
  const profile = { id: 'p1', kind: 'self-hosted', name: 'Ours', baseUrl: '', extraHeaders: [] };
  // The mask keeps three characters: 'old-key' gives 'old***' and 'new-key' gives 'new***'. The
  // profile ID stays 'p1', so the mask alone tells the menu that the key was replaced. Two test
  // keys must therefore differ within their first three characters.
  const profiles = [{ ...profile, maskedApiKey: `${apiKey.slice(0, 3)}***` } as ProfileSummary];
  return (
    <NoticesProvider>
      <WorkspaceAccountMenu
        snapshot={{ ...DISCONNECTED_SNAPSHOT, connected: true, mode: 'api-key' }}
        credentialsState={{ ...DEFAULT_CREDENTIALS_STATE, activeProfileId: 'p1', profiles }}
        preferences={{ ...DEFAULT_PREFERENCES, language: 'en-US' }}
        actions={{} as ConnectionActions}
        taskManagementOpen={false}
        onToggleTaskManagement={() => {}}
        onOpenSettings={() => {}}
        onUpdatePreferences={() => {}}
      />
    </NoticesProvider>
  );
}

const openCard = () => fireEvent.click(screen.getByText('API Key', { selector: 'button span' }));

async function reveal() {
  openCard();
  fireEvent.click(await screen.findByLabelText('Show API Key'));
}

test("after the connection's key is replaced, the card forgets the old one", async () => {
  const { rerender } = render(menuWithKey('old-key'));
  await reveal();
  await screen.findByText('old-key');

  rerender(menuWithKey('new-key'));
  expect(screen.queryByText('old-key')).toBeNull();
  // The card of the new key starts closed, so it has to be opened again.
  await reveal();
  await screen.findByText('new-key');
});

test('a key that arrives after it was replaced is not copied', async () => {
  const { desktop, requests } = fakeBridge({});
  vi.stubGlobal('desktop', desktop);
  let arrive = (_: AgentConnectContext) => {};
  // The executor runs at once, so arrive is the real resolver by the time the test calls it.
  const late = new Promise<AgentConnectContext>((resolve) => {
    arrive = resolve;
  });
  const { rerender } = render(menuWithKey('old-key', late));
  openCard();
  fireEvent.click(await screen.findByText('Copy API Key'));
  // The copy that is already running keeps waiting for the late promise, although the spy now
  // returns another one.
  rerender(menuWithKey('new-key'));
  // Awaiting act lets the continuation of the copy run before the requests are checked. Without
  // it, the empty list would prove nothing.
  await act(async () => arrive({ apiKey: 'old-key', baseUrl: '' }));
  expect(requests).toEqual([]);
});

test.each([
  ['accepted', { ok: true }, 'Connection switched', 'success'],
  ['refused', { ok: false, message: 'The key was revoked' }, 'The key was revoked', 'error'],
])('a switch of the connection that is %s', async (_, answer, text, tone) => {
  const onSwitchConnection = async () => answer as ConnectionSwitchResult;
  // Only the fields that switchTo needs for these two answers are given, hence the cast.
  const options = { language: 'en-US', onSwitchConnection } as unknown as ConnectionActionOptions;
  const { result } = renderHook(() => useConnectionActions(options), { wrapper: NoticesProvider });
  // The accepted answer has no message, so the toast falls back to the default text; the refused
  // one shows its own.
  expect(await act(() => result.current.switchTo('p2'))).toBe(answer.ok);
  const toast = await screen.findByText(text);
  expect(toast.closest(`[class*="${tone}"]`)).not.toBeNull();
});

test('opening one pop-up closes the other', async () => {
  render(menuWithKey('key'));
  // Looks the button up for each click, so that it is the one rendered at that moment.
  const accountButton = () => screen.getByRole('button', { name: /^Account & Connections/ });
  fireEvent.click(accountButton());
  await screen.findByText('Manage Connections');
  fireEvent.click(screen.getByRole('button', { name: 'API Key' }));
  await screen.findByLabelText('Show API Key');
  expect(screen.queryByText('Manage Connections')).toBeNull();
  fireEvent.click(accountButton());
  await screen.findByText('Manage Connections');
  expect(screen.queryByLabelText('Show API Key')).toBeNull();
});
