/*
 * Shows earlier commands in a popover that opens from a toolbar button. The open state lives here,
 * while the entries and the handling of a chosen line belong to the parent. Choosing an entry
 * closes the popover and then passes the command up.
 */
import '@ui-base/controls/floating/choice.css';
import { Popover } from '@ui-base/controls/floating/popover';
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { formatDateTime } from '@ui-base/text/format-date-time';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import type { ConsoleLabels } from '@workspace-ui/i18n/console-labels';
import { useId, useState } from 'react';
import type { CommandHistoryEntry } from '../store/command-history-storage';
import { ConsoleIcon } from './console-icon';

/**
 * `CommandActions` takes the same props and passes them on, so a new field here has to be
 * forwarded there too.
 */
export interface CommandHistoryPopoverProps {
  history: readonly CommandHistoryEntry[];
  /**
   * Disables the entries while a command runs. The popover itself can still be opened to read
   * them.
   */
  isExecuting: boolean;
  labels: ConsoleLabels;
  /** Puts a line back into the input without running it. */
  onRecall(command: string): void;
}

export function CommandHistoryPopover({
  history,
  isExecuting,
  labels,
  onRecall,
}: CommandHistoryPopoverProps) {
  // Ties the button to the popover's content through `aria-controls`, which is set only while the
  // popover is open.
  const id = useId();
  const [isOpen, setOpen] = useState(false);
  // Closes first, so the popover is already on its way out when the parent moves the focus to the
  // command input.
  const recall = (command: string) => {
    setOpen(false);
    onRecall(command);
  };
  const content = (
    <div id={id} className="kx-console__history-content">
      <HistoryList history={history} isExecuting={isExecuting} labels={labels} onRecall={recall} />
    </div>
  );
  // The tooltip is turned off while the popover is open, as both are placed below the same button.
  // The popover is controlled: clicks reach `setOpen` through `onOpenChange`, and `recall` closes
  // it directly.
  return (
    <Tooltip content={labels.history} placement="bottom" disabled={isOpen}>
      <span className="kx-console__history">
        <Popover
          trigger="click"
          placement="bottom"
          alignment="end"
          className="kx-console__history-popover"
          ariaLabel={labels.history}
          open={isOpen}
          onOpenChange={setOpen}
          content={content}
        >
          <Button
            variant="text"
            size="small"
            className="kx-console__action"
            aria-label={labels.history}
            aria-haspopup="dialog"
            aria-controls={isOpen ? id : undefined}
          >
            <ConsoleIcon name="history" />
          </Button>
        </Popover>
      </span>
    </Tooltip>
  );
}

/**
 * An empty history gets a placeholder instead of an empty list.
 */
function HistoryList({ history, isExecuting, labels, onRecall }: CommandHistoryPopoverProps) {
  if (!history.length) {
    return (
      <EmptyState
        size="compact"
        illustration="tray"
        className="kx-console__history-empty"
        title={labels.emptyHistory}
      />
    );
  }
  // The history is shown in reverse, last entry first. `toReversed` returns a copy, which matters
  // because the array is read-only and belongs to the parent. The full command is also the
  // button's title, for lines too long to show.
  return (
    <ul>
      {history.toReversed().map(({ id, command, createdAtMs }) => (
        <li key={id}>
          <button
            type="button"
            className="kx-choice"
            disabled={isExecuting}
            title={command}
            onClick={() => onRecall(command)}
          >
            <span className="kx-console__history-command">{command}</span>
            <span className="kx-console__history-time">{formatDateTime(createdAtMs)}</span>
          </button>
        </li>
      ))}
    </ul>
  );
}
