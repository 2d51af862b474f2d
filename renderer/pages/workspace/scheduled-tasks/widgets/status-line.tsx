import './status-line.css';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import type { ReactNode } from 'react';

/** A centered line in place of content that is loading or missing. */
export const StatusLine = ({ isLoading = false, children }: { isLoading?: boolean; children: ReactNode }) => (
  <div className="kx-compile-status-line" role="status" aria-busy={isLoading}>
    {isLoading && <LoadingIcon />}
    {children}
  </div>
);
