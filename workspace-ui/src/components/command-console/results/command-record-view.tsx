/*
 * Draws one record as a bubble with the submitted line and, below it, the result with its status
 * mark. The line is matched against the catalogue once, and that match serves the bubble's
 * styling, the hidden words in the header and the choice of result view. A line without a match is
 * shown as typed, with literal links. Status, tasks and content all come from the record, so a
 * change reaches the view as a new record object.
 */
import '@ui-base/theme/visually-hidden.css';
import './command-record-view.css';
import { Button } from '@ui-base/controls/primitives/button';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { lineIcon } from '@ui-base/icons/line-art';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { TaskStatus } from '@workspace-ui/components/task-status/task-status';
import { memo } from 'react';
import { commandRenderErrorTexts } from '../command-console-texts';
import type { CommandListEntry } from '../command-list-entry';
import type { ConsoleCommandRecord, RecordStatus } from '../command-record';
import { useCommandLabels, useCommandView } from '../command-view-context';
import { displayedCommandWords, matchCommandPrefix } from '../completion/match-command-prefix';
import { CommandWords } from '../links/command-words';
import { CommandArgumentLinks, LinkedText } from '../links/linked-text';
import { CommandResultContent } from './command-result-content';

export interface CommandRecordViewProps {
  record: ConsoleCommandRecord;
  /**
   * Must stay the same array between renders: the memo compares props by identity, so a fresh
   * array would render all records again on each key press.
   */
  commands: readonly CommandListEntry[];
  time?: string;
}

/**
 * Built once at module level, because a component created during rendering would be a new type
 * each time and be mounted again. The keys are the record statuses, so a new status needs a mark
 * here and a label of the same name.
 */
const STATUS_MARKS = {
  pending: LoadingIcon,
  success: lineIcon(12, 'm4.5 3 3 3-3 3'),
  error: lineIcon(12, 'm3 3 6 6m0-6-6 6'),
  cancelled: lineIcon(12, 'M2.5 6h7'),
};

/** One submitted line and its result. Memoised, so that typing doesn't render the records again. */
export const CommandRecordView = memo(function CommandRecordView({
  record,
  commands,
  time,
}: CommandRecordViewProps) {
  // Matching on every render is affordable only because the component is memoised.
  const match = matchCommandPrefix(record.command, commands);
  const words = match ? displayedCommandWords(match) : record.command;
  // The error boundary wraps just the result body, so the line and its status stay visible when a
  // result fails to render. A change of id or status resets it, which lets a finished result
  // render after its pending state has failed.
  return (
    <div className="kx-command-console__record" data-status={record.status}>
      <div className="kx-command-console__bubble">
        {time && <span className="kx-command-console__bubble-time">{time}</span>}
        <code className="kx-command-console__bubble-text">
          {match ? (
            <>
              {match.leadingWhitespace}
              <span className="kx-command-console__bubble-command">
                <CommandWords text={words} name={match.command.name} />
              </span>
              <CommandArgumentLinks match={match} />
            </>
          ) : (
            <LinkedText text={record.command} mode="literal" />
          )}
        </code>
      </div>
      <article className="kx-command-console__result">
        <ResultHeader status={record.status} words={words} />
        <div className="kx-command-console__result-body">
          <ErrorBoundary message={commandRenderErrorTexts().result} resetKeys={[record.id, record.status]}>
            <TaskStatus tasks={record.tasks} />
            <CommandResultContent record={record} command={match?.command} />
            {record.footnote && <div className="kx-command-console__muted">{record.footnote}</div>}
            {record.status === 'pending' && !record.tasks?.length && <StopButton />}
          </ErrorBoundary>
        </div>
      </article>
    </div>
  );
});

/**
 * Offered only while a record is pending without tasks, and only if the host can cancel.
 * `onCancel` isn't told which record is meant.
 */
function StopButton() {
  const { onCancel } = useCommandView();
  const { stop } = useCommandLabels();
  if (!onCancel) return null;
  return (
    <Button size="small" className="kx-command-console__stop" onClick={onCancel}>
      {stop}
    </Button>
  );
}

/** The mark doubles as the line's prompt. The words are for assistive technology, since the line is right above. */
function ResultHeader({ status, words }: { status: RecordStatus; words: string }) {
  // Status names double as label keys. The label gives the icon its accessible name, as the mark
  // alone says nothing to a screen reader.
  const label = useCommandLabels()[status];
  const Mark = STATUS_MARKS[status];
  return (
    <header className="kx-command-console__result-head">
      <span
        className="kx-command-console__result-state"
        data-status={status}
        role="img"
        aria-label={label}
        title={label}
      >
        <Mark />
      </span>
      <span className="kx-command-console__result-command kx-visually-hidden">{words}</span>
    </header>
  );
}
