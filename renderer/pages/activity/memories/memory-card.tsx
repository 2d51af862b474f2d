import './memory-card.css';
import type { ReactNode } from 'react';

interface MemoryCardProps {
  title: ReactNode;
  tone?: 'teal' | 'success';
  /** At the right end of the title's line. */
  note?: ReactNode;
  lang?: string;
  children: ReactNode;
}

/** What memory answered or kept. Sections below the first are divided by hairlines. */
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
