import type { ReactNode } from 'react';

interface SectionHeadingProps {
  title: string;
  note?: string;
  actions?: ReactNode;
}

export const SectionHeading = ({ title, note, actions }: SectionHeadingProps) => (
  <header className="kx-settings__heading">
    <div>
      <h1>{title}</h1>
      {note && <p>{note}</p>}
    </div>
    {actions && <div>{actions}</div>}
  </header>
);
