import './cells.css';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { classNames } from '@ui-base/text/class-names';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import { LinkButton } from './link-button';

interface UriLinkProps {
  uri: string;
  /** A shorter text to show instead of the URI. */
  label?: string;
  /** Takes a line of its own. A URI that is too long for it loses its middle instead of its end. */
  fillsLine?: boolean;
  isDisabled?: boolean;
  /** Without it, the URI is plain text. */
  onOpen?(uri: string): void;
}

export function UriLink({ uri, label = uri, fillsLine = false, isDisabled, onOpen }: UriLinkProps) {
  const className = classNames('kx-compile-uri', fillsLine && 'kx-compile-uri--line');
  const text = fillsLine ? <MiddleEllipsisPath value={label} isTooltipEnabled={false} /> : label;
  return (
    <Tooltip content={uri} focusVisibleOnly>
      {onOpen ? (
        <LinkButton className={className} disabled={isDisabled} onClick={() => onOpen(uri)}>
          {text}
        </LinkButton>
      ) : (
        <span className={`kx-compile-text ${className}`}>{text}</span>
      )}
    </Tooltip>
  );
}
