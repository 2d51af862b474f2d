import type { CSSProperties, ReactNode } from 'react';

export type NoticeType = 'info' | 'success' | 'warning' | 'error' | 'loading' | 'normal';

/** One short-lived message, owned by whoever holds the list of notices. */
export interface NoticeData {
  /** Unique within the list. */
  id: string;
  type: NoticeType;
  title?: ReactNode;
  content?: ReactNode;
  /** Replaces the type's default icon. The `normal` type has none. */
  icon?: ReactNode;
  showIcon?: boolean;
  closable?: boolean;
  closeIcon?: ReactNode;
  className?: string;
  style?: CSSProperties;
  /** Milliseconds until it closes automatically, 3000 by default. 0 disables the timer. */
  duration?: number;
  /** The buttons under the content. */
  btn?: ReactNode;
  /** Called before the notice is removed. */
  onDismiss?(): void;
  /** Called after the notice has left the screen. */
  onClose?(): void;
}
