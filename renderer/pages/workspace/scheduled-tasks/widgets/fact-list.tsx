import './fact-list.css';
import type { ReactNode } from 'react';

/** A grid of labelled values. */
export const FactList = ({ children }: { children: ReactNode }) => (
  <dl className="kx-compile-facts">{children}</dl>
);

interface FactProps {
  label: string;
  /** The share of a line that the fact takes. A sixth by default. */
  width?: 'third' | 'full';
  children: ReactNode;
}

export const Fact = ({ label, width, children }: FactProps) => (
  <div data-width={width}>
    <dt>{label}</dt>
    <dd>{children}</dd>
  </div>
);
