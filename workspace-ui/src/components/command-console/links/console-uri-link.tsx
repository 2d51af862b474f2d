import { isHalvetUri, validResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { classNames } from '@ui-base/text/class-names';
import type { MouseEvent, ReactNode } from 'react';
import { useCommandView } from '../command-view-context';

export interface ConsoleUriLinkProps {
  uri: string;
  children: ReactNode;
  /** The link is drawn over the input, where a click on a resource only places the caret. */
  inEditor?: boolean;
  className?: string;
  title?: string;
}

/** Use as `onMouseDown` to leave the focus in the input. */
export const keepFocus = (event: MouseEvent): void => event.preventDefault();

/** Opens a resource through the host and a web address outside the application. */
export function ConsoleUriLink({ uri, children, inEditor, className, title }: ConsoleUriLinkProps) {
  const { onOpenUri } = useCommandView();
  const target = validResourceUri(uri);
  const classes = classNames('kx-command-console__link', className);
  if (!target) return <span aria-hidden={inEditor}>{children}</span>;
  if (!isHalvetUri(target)) {
    return (
      <a
        href={target}
        className={classes}
        title={title}
        target="_blank"
        rel="noreferrer"
        tabIndex={inEditor ? -1 : undefined}
        onMouseDown={inEditor ? keepFocus : undefined}
      >
        {children}
      </a>
    );
  }
  if (inEditor) {
    return (
      <span className="kx-command-console__input-uri" aria-hidden>
        {children}
      </span>
    );
  }
  const open = (event: MouseEvent) => {
    event.preventDefault();
    onOpenUri?.(target);
  };
  return (
    <a href={target} className={classes} title={title} onClick={onOpenUri && open}>
      {children}
    </a>
  );
}
