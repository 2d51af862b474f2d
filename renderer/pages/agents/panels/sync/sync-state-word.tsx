import './sync-state-word.css';
import { StatusDot, type StatusDotProps } from '@renderer/pages/agents/status-dot';
import type { SyncState } from './sync-state';

const DOTS: Record<SyncState['tone'], StatusDotProps['tone']> = {
  synced: 'green',
  updated: 'amber',
  pending: 'muted',
  failed: 'red',
  cancelled: 'muted',
  unknown: 'muted',
};

export const SyncStateWord = ({ state: { tone, word, reason } }: { state: SyncState }) => (
  <span className="kx-sync-state" data-sync-state={tone} title={reason}>
    <StatusDot tone={DOTS[tone]} />
    {word}
  </span>
);
