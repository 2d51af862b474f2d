import './steps.css';
import type { ComponentProps, ReactNode } from 'react';

interface NoticeProps extends Omit<ComponentProps<'div'>, 'title'> {
  /** With a dot in front. */
  tone?: 'success' | 'accent';
  title: ReactNode;
  note?: ReactNode;
  action?: ReactNode;
}

/** Something found that saves work, or that there is none left. */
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
