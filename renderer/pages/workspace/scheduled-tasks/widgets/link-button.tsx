import './cells.css';
import { classNames } from '@ui-base/text/class-names';
import type { ComponentProps } from 'react';

/** A button that looks like a link and stays on one line. */
export const LinkButton = ({ className, ...button }: ComponentProps<'button'>) => (
  <button type="button" {...button} className={classNames('kx-compile-link', className)} />
);
