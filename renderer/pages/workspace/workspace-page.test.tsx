/*
 * Checks how the page takes a pending address, by rendering it whole, and which button
 * `connectionProblem` offers for a given credentials state, by calling that function directly.
 */
import type { WorkspacePageProps } from '@renderer/pages/page-props';
import {
  DEFAULT_CREDENTIALS_STATE,
  DEFAULT_PREFERENCES,
  DISCONNECTED_SNAPSHOT,
} from '@renderer/platform/ipc/defaults';
import { LeaveGuard } from '@renderer/state/leave-guard';
import type { CredentialsState, ProfileSummary } from '@shared/connections';
import { cleanup, render } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { connectionProblem } from './connection-problem';
import { WorkspacePage } from './workspace-page';

afterEach(cleanup);

test.each([
  ['connected', true],
  ['disconnected', false],
])('an address to open is taken once when %s', (_, connected) => {
  const onConsumePendingOpenUri = vi.fn();
  const props = {
    active: true,
    connecting: false,
    credentialsState: DEFAULT_CREDENTIALS_STATE,
    leaving: new LeaveGuard(),
    folderSyncState: { activeCount: 0, rules: [] },
    pendingOpenUri: { id: 1, uri: 'halvet://~/sessions/r1' },
    preferences: DEFAULT_PREFERENCES,
    snapshot: { ...DISCONNECTED_SNAPSHOT, connected },
    onConsumePendingOpenUri,
  } as unknown as WorkspacePageProps;
  // The second render stands for the owner clearing the address after the callback. The effect
  // runs again because its dependency changed, but returns early on null, so the count stays at
  // one.
  const { rerender } = render(<WorkspacePage {...props} />);
  rerender(<WorkspacePage {...props} pendingOpenUri={null} />);
  // The disconnected case counts too, because the page consumes the address outside its check for
  // a connection.
  expect(onConsumePendingOpenUri).toHaveBeenCalledOnce();
});

/**
 * The profile's id equals `activeProfileId`, so the flags given by a case belong to the active
 * profile.
 */
const saved = (activeMode: CredentialsState['activeMode'], profile: Partial<ProfileSummary>) => ({
  ...DEFAULT_CREDENTIALS_STATE,
  activeMode,
  activeProfileId: 'p1',
  profiles: [{ id: 'p1', name: 'Ours', ...profile } as ProfileSummary],
});

// Without a flag, the kind of profile decides: a saved email profile gives "Try Again", while a
// saved self-hosted one gives "Connect", the same as no profile.
test.each([
  [
    'an ended session',
    saved('email', { kind: 'email', email: 'a@b.c', sessionExpired: true }),
    'Sign In Again',
  ],
  [
    'an unreadable key',
    saved('api-key', { kind: 'self-hosted', needsKeyUpdate: true }),
    'Update Credentials in Settings',
  ],
  [
    'a revoked key',
    saved('api-key', { kind: 'self-hosted', keyRefused: true }),
    'Update Credentials in Settings',
  ],
  ['a start without a network', saved('email', { kind: 'email' }), 'Try Again'],
  ['a server that does not answer', saved('api-key', { kind: 'self-hosted' }), 'Connect'],
  ['nothing saved', DEFAULT_CREDENTIALS_STATE, 'Connect'],
])('after %s the page offers what helps', (_, credentials, button) => {
  expect(connectionProblem(credentials, 'en-US').button).toBe(button);
});
