import type { WorkspaceSnapshot } from '@shared/connections';
import { useState } from 'react';

/**
 * Returns the connection whose workspace is on screen. While its session has expired, that is the last
 * snapshot before, so that nothing is unmounted until the user signs in again or changes the connection.
 */
export function useShownConnection(snapshot: WorkspaceSnapshot): WorkspaceSnapshot {
  const [last, setLast] = useState(snapshot);
  const isInterrupted =
    !snapshot.connected &&
    last.connected &&
    snapshot.profileId !== '' &&
    snapshot.profileId === last.profileId;
  if (!isInterrupted && last !== snapshot) setLast(snapshot);
  return isInterrupted ? last : snapshot;
}
