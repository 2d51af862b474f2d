import type { LocaleCopyOverrides } from '@workspace-ui/i18n/locale-copy';
import type { CSSProperties, ReactNode, Ref } from 'react';
import type { ErrorContentLabels } from './error-content-labels';

export interface ErrorContentProps {
  title: ReactNode;
  description?: ReactNode;
  /** A built-in drawing by its name, a drawing of one's own, or none with null. */
  illustration?: ReactNode;
  size?: 'default' | 'compact' | 'inline' | 'inline-card';
  role?: 'alert' | 'status' | 'group';
  /** For developers: unfolded and copied on request. */
  details?: string;
  actions?: ReactNode;
  actionsClassName?: string;
  actionsStyle?: CSSProperties;
  labels?: LocaleCopyOverrides<ErrorContentLabels>;
  className?: string;
  style?: CSSProperties;
  ref?: Ref<HTMLDivElement>;
}

/** The parts that the layout of each size arranges. */
export interface ErrorParts extends Pick<ErrorContentProps, 'title' | 'description' | 'illustration'> {
  toggle: ReactNode;
  actions: ReactNode;
}
