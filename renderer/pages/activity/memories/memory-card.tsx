import './memory-card.css';
import type { ReactNode } from 'react';

interface MemoryCardProps {
  title: ReactNode;
  tone?: 'teal' | 'success';
  /** Shown at the right end of the title line. */
  note?: ReactNode;
  lang?: string;
  children: ReactNode;
}

/** A card of recalled or stored memories. Hairlines divide its sections. */
export function MemoryCard({ title, tone, note, lang, children }: MemoryCardProps) {
  return (
    <section className="kx-memory-card" lang={lang}>
      <header>
        <b data-tone={tone}>{title}</b>
        {note && <small>{note}</small>}
      </header>
      {children}
    </section>
  );
}
