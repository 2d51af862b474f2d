/*
 * Renders the uploader's button, with a plus icon unless the caller gives another, and leaves
 * opening the file chooser to whoever handles its click.
 */
import './upload.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { classNames } from '@ui-base/text/class-names';
import type { ComponentProps, ReactNode } from 'react';
import { PlusIcon } from '../sender/sender-icons';

interface TriggerUploadButtonProps extends ComponentProps<'button'> {
  /** Pass null for no icon. */
  icon?: ReactNode;
}

export function TriggerUploadButton({
  icon = <PlusIcon />,
  className,
  children,
  ...button
}: TriggerUploadButtonProps) {
  const block = useBlockClass('upload-uploader');
  // `type` stands before the spread, so a caller can override it, whereas `className` is merged
  // after it.
  return (
    <button
      type="button"
      {...button}
      className={classNames(`${block}--uploader-btn`, button.disabled && `${block}--disabled`, className)}
    >
      {icon}
      {children}
    </button>
  );
}
