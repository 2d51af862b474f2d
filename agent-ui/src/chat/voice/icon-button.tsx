import './voice.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { Button, type ButtonProps } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { classNames } from '@ui-base/text/class-names';

/** A round button whose label is both its accessible name and its tooltip. */
export function IconButton({ label, className, ...button }: ButtonProps & { label: string }) {
  const block = useBlockClass('sender-voice-circle-button');
  return (
    <Tooltip content={label} focusVisibleOnly>
      <Button variant="text" aria-label={label} {...button} className={classNames(block, className)} />
    </Tooltip>
  );
}
