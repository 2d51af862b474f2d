import './sync-state-word.css';
import { StatusDot, type StatusDotProps } from '@renderer/pages/agents/status-dot';
import type { SyncState } from './sync-state';

const DOTS: Record<SyncState['tone'], StatusDotProps['tone']> = {
  synced: 'green',
  updated: 'amber',
  pending: 'muted',
  failed: 'red',
  'left-out': 'muted',
  unknown: 'muted',
};

export const SyncStateWord = ({ state: { tone, word, hint } }: { state: SyncState }) => (
  <span className="kx-sync-state" data-sync-state={tone} title={hint}>
    <StatusDot tone={DOTS[tone]} />
    {word}
  </span>
);
