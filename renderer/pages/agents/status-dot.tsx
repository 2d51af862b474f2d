import './status-dot.css';

export interface StatusDotProps {
  /** Muted is a ring: nothing has happened yet. */
  tone: 'green' | 'teal' | 'amber' | 'muted';
}

/** Always beside the word that it colours. */
export const StatusDot = ({ tone }: StatusDotProps) => <i className="kx-status-dot" data-tone={tone} />;
