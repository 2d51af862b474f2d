import './resource-link.css';
import { validResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { classNames } from '@ui-base/text/class-names';
import type { ComponentProps, MouseEvent } from 'react';

export interface ResourceLinkProps extends Omit<ComponentProps<'a'>, 'href' | 'onClick'> {
  uri: string;
  disabled?: boolean;
  /** Without it the content is plain text. */
  onOpenUri?(uri: string): void;
}

/** A link that opens a resource through the host, without navigating the page. */
export function ResourceLink({
  uri,
  disabled,
  onOpenUri,
  className,
  children,
  ...anchor
}: ResourceLinkProps) {
  const target = disabled || !onOpenUri ? undefined : validResourceUri(uri);
  const open = (event: MouseEvent) => {
    event.preventDefault();
    onOpenUri?.(uri);
  };
  return (
    <a
      {...anchor}
      href={target}
      className={classNames('kx-resource-link', className)}
      onClick={target ? open : undefined}
    >
      {children}
    </a>
  );
}
