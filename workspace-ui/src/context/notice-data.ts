import type { CSSProperties, ReactNode } from 'react';

export type NoticeType = 'info' | 'success' | 'warning' | 'error' | 'loading' | 'normal';

/** One short-lived message. Whoever keeps the list of notices owns it. */
export interface NoticeData {
  /** Its identity within the list. */
  id: string;
  type: NoticeType;
  title?: ReactNode;
  content?: ReactNode;
  /** In place of the type's own; `normal` has none. */
  icon?: ReactNode;
  showIcon?: boolean;
  closable?: boolean;
  closeIcon?: ReactNode;
  className?: string;
  style?: CSSProperties;
  /** Milliseconds until it goes by itself, 3000 by default; 0 keeps it. */
  duration?: number;
  /** The buttons under the content. */
  btn?: ReactNode;
  /** Before it is removed. */
  onDismiss?(): void;
  /** After it has left the screen. */
  onClose?(): void;
}
