import './card.css';
import type { ComponentProps, ReactNode } from 'react';

export interface CardProps extends Omit<ComponentProps<'section'>, 'title'> {
  /** A text, or a control for the whole card. Without it there is no header. */
  title?: ReactNode;
  /** Tags beside the title. */
  tags?: ReactNode;
  /** A secondary line below the title. */
  note?: ReactNode;
  /** Shown at the right end of the header. */
  actions?: ReactNode;
}

/** A framed group with a header for its title and actions. */
export function Card({ title, tags, note, actions, children, ...section }: CardProps) {
  return (
    <section {...section} className="kx-card">
      {title && (
        <header>
          <CardText title={title} tags={tags} note={note} />
          {actions && <div className="kx-card__actions">{actions}</div>}
        </header>
      )}
      {children}
    </section>
  );
}

export interface CardRowProps extends Omit<ComponentProps<'div'>, 'title'> {
  /** Shown before the text, such as a checkbox or an icon. */
  lead?: ReactNode;
  title: ReactNode;
  tags?: ReactNode;
  note?: ReactNode;
  actions?: ReactNode;
  /** Marks the active row. */
  chosen?: boolean;
}

/** A full-width row in a card. */
export function CardRow({ lead, title, tags, note, actions, chosen, ...row }: CardRowProps) {
  return (
    <div {...row} className="kx-card-row" data-chosen={chosen || undefined}>
      {lead}
      <CardText title={title} tags={tags} note={note} />
      {actions && <div className="kx-card__actions">{actions}</div>}
    </div>
  );
}

const CardText = ({ title, tags, note }: Pick<CardProps, 'title' | 'tags' | 'note'>) => (
  <div className="kx-card__text">
    <div>
      {typeof title === 'string' ? <b>{title}</b> : title}
      {tags}
    </div>
    {note && <p>{note}</p>}
  </div>
);
