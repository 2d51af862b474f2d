/*
 * Renders the history popover beside the button that starts a new session. Both act through
 * callbacks, and the only state kept here is a counter used as the popover's React key.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useState } from 'react';
import { CommandHistoryPopover, type CommandHistoryPopoverProps } from './command-history-popover';
import { ConsoleIcon } from './console-icon';

/** The toolbar's actions in command mode: the history and a new session. */
export function CommandActions({
  history,
  isExecuting,
  labels,
  onRecall,
  onClear,
}: CommandHistoryPopoverProps & { onClear(): void }) {
  // A new key closes the popover.
  const [session, setSession] = useState(0);
  // The popover keeps its open state to itself. Raising the key from 0 to 1 makes React mount a
  // fresh one, which starts closed, and `onClear` then lets the owner reset the session.
  const startSession = () => {
    setSession(session + 1);
    onClear();
  };
  return (
    <>
      <CommandHistoryPopover
        key={session}
        history={history}
        isExecuting={isExecuting}
        labels={labels}
        onRecall={onRecall}
      />
      <Tooltip content={labels.clear} placement="bottom">
        <Button
          variant="text"
          size="small"
          className="kx-console__action"
          aria-label={labels.clear}
          onClick={startSession}
        >
          <ConsoleIcon name="newSession" />
        </Button>
      </Tooltip>
    </>
  );
}
