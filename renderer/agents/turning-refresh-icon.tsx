import './turning-refresh-icon.css';
import { RefreshIcon } from '@renderer/icons/line-icons';

/** Turns while what it stands for is under way. */
export const TurningRefreshIcon = ({ isTurning }: { isTurning: boolean }) => (
  <span className="kx-turning-refresh-icon" data-turning={isTurning || undefined}>
    <RefreshIcon size={14} />
  </span>
);
