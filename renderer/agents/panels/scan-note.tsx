import './scan-note.css';
import { LoadingIcon } from '@workspace-ui/components/primitives/loading-icon';

/** What is being looked for; a quick search ends before it shows. */
export const ScanNote = ({ text }: { text: string }) => (
  <p className="kx-scan-note" role="status">
    <LoadingIcon />
    {text}
  </p>
);
