import './turning-refresh-icon.css';
import { RefreshIcon } from './line-icons';

/** Turns while what it stands for is read again. */
export const TurningRefreshIcon = ({ isTurning }: { isTurning: boolean }) => (
  <span className="kx-refresh-icon" data-turning={isTurning || undefined}>
    <RefreshIcon size={14} />
  </span>
);
