import './loading-note.css';
import { LoadingIcon } from './loading-icon';

/** A loading message that appears after a delay, so that short waits don't flash it. */
export const LoadingNote = ({ text }: { text?: string }) => (
  <p className="kx-loading-note" role="status">
    <LoadingIcon />
    {text}
  </p>
);
