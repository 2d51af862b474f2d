import './partial-note.css';
import type { ReactNode } from 'react';
import { useViewerPrefix } from '../config/use-viewer-config';

/** Says that only the head of the file is shown. `block` is the viewer's class name. */
export function PartialNote({ block, children }: { block: string; children: ReactNode }) {
  const prefix = useViewerPrefix();
  return (
    <div className={`${prefix}__partial ${block}__partial`} role="note">
      {children}
    </div>
  );
}
