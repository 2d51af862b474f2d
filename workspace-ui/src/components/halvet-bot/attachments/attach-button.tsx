import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { PlusIcon } from '@workspace-ui/icons/interface-icons';
import { type ChangeEvent, useId, useRef } from 'react';

interface AttachButtonProps {
  label: string;
  /** Given once the limit is reached. It also disables the button. */
  limitTip?: string;
  accept?: string;
  disabled: boolean;
  onFiles(files: File[]): void;
}

export function AttachButton({ label, limitTip, accept, disabled, onFiles }: AttachButtonProps) {
  const tipId = useId();
  const chooser = useRef<HTMLInputElement>(null);
  const choose = ({ target }: ChangeEvent<HTMLInputElement>) => {
    onFiles([...(target.files ?? [])]);
    // Otherwise choosing the same file again would fire no event.
    target.value = '';
  };
  // A disabled button can't take the focus, so its wrapper stands in for it and tells the reason.
  const standIn = limitTip && {
    role: 'button',
    tabIndex: 0,
    'aria-disabled': true,
    'aria-label': label,
    'aria-describedby': tipId,
  };
  return (
    <>
      <Tooltip content={limitTip ?? label}>
        <span className="kx-halvet-bot__attach-trigger" {...standIn}>
          <Button
            variant="text"
            className="kx-halvet-bot__attach"
            aria-label={label}
            aria-hidden={limitTip ? true : undefined}
            disabled={disabled || limitTip !== undefined}
            onClick={() => chooser.current?.click()}
          >
            <PlusIcon width={16} height={16} />
          </Button>
        </span>
      </Tooltip>
      <span id={tipId} hidden>
        {limitTip}
      </span>
      <input ref={chooser} type="file" multiple hidden accept={accept} onChange={choose} />
    </>
  );
}
