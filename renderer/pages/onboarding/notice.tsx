import './steps.css';
import type { ComponentProps, ReactNode } from 'react';

interface NoticeProps extends Omit<ComponentProps<'div'>, 'title'> {
  /** Adds a coloured dot before the title. */
  tone?: 'success' | 'accent';
  title: ReactNode;
  note?: ReactNode;
  action?: ReactNode;
}

/** A callout for a detected shortcut, or for a step with nothing left to do. */
export function Notice({ tone, title, note, action, ...box }: NoticeProps) {
  return (
    <div {...box} className="kx-step-notice">
      <div>
        <b data-tone={tone}>{title}</b>
        {note && <p>{note}</p>}
      </div>
      {action}
    </div>
  );
}
