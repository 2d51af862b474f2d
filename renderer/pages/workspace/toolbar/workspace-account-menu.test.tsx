import { NoticesProvider } from '@renderer/components/actions/notices';
import {
  DEFAULT_CREDENTIALS_STATE,
  DEFAULT_PREFERENCES,
  DISCONNECTED_SNAPSHOT,
} from '@renderer/platform/ipc/defaults';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { ProfileSummary } from '@shared/connections';
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import type { ConnectionActions } from './use-connection-actions';
import { WorkspaceAccountMenu } from './workspace-account-menu';

afterEach(cleanup);

function menuWithKey(apiKey: string) {
  vi.spyOn(DesktopApi.workbench, 'agentConnectContext').mockResolvedValue({ apiKey, baseUrl: '' });
  const profile = { id: 'p1', kind: 'self-hosted', name: 'Ours', baseUrl: '', extraHeaders: [] };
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

async function reveal() {
  fireEvent.click(screen.getByText('API Key', { selector: 'button span' }));
  fireEvent.click(await screen.findByLabelText('Show API Key'));
}

test("after the connection's key is replaced, the card forgets the old one", async () => {
  const { rerender } = render(menuWithKey('old-key'));
  await reveal();
  await screen.findByText('old-key');

  rerender(menuWithKey('new-key'));
  expect(screen.queryByText('old-key')).toBeNull();
  await reveal();
  await screen.findByText('new-key');
});
