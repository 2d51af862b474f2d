import './loading-note.css';
import { LoadingIcon } from './loading-icon';

/** What is being waited for; a short wait ends before it shows. */
export const LoadingNote = ({ text }: { text?: string }) => (
  <p className="kx-loading-note" role="status">
    <LoadingIcon />
    {text}
  </p>
);
