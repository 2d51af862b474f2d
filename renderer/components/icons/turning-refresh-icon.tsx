import './turning-refresh-icon.css';
import { RefreshIcon } from './line-icons';

/** A refresh icon that spins while reloading. */
export const TurningRefreshIcon = ({ isTurning }: { isTurning: boolean }) => (
  <span className="kx-refresh-icon" data-turning={isTurning || undefined}>
    <RefreshIcon size={14} />
  </span>
);
