import './status-dot.css';

export interface StatusDotProps {
  /** "muted" is drawn as a ring, meaning that nothing has happened yet. */
  tone: 'green' | 'teal' | 'amber' | 'red' | 'muted';
}

/** A coloured dot. Always place it beside a text label. */
export const StatusDot = ({ tone }: StatusDotProps) => <i className="kx-status-dot" data-tone={tone} />;
