import './card.css';
import type { ComponentProps, ReactNode } from 'react';

export interface CardProps extends Omit<ComponentProps<'section'>, 'title'> {
  /** A text, or a control for all that the card holds. Without it there is no head. */
  title?: ReactNode;
  /** Tags beside the title. */
  tags?: ReactNode;
  /** What the title leaves open, in a line below it. */
  note?: ReactNode;
  /** At the right end of the head. */
  actions?: ReactNode;
}

/** A framed group: its head says what it is and what can be done with all of it. */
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
  /** Before the text: a checkbox, a mark. */
  lead?: ReactNode;
  title: ReactNode;
  tags?: ReactNode;
  note?: ReactNode;
  actions?: ReactNode;
  /** The one of all rows that is in use. */
  chosen?: boolean;
}

/** One of several things in a card, from edge to edge of it. */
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
