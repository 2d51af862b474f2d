/*
 * Renders one conflict as a card with a status, a description, a severity and one action. An open
 * conflict's row is a button that expands the evidence below it, while a fixed one has a static
 * row that tells who repaired it. The expanded state is local to the card; edits and opening the
 * file go to the parent through callbacks. The action depends on the conflict's state first and on
 * the given handlers second.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { fillPlaceholders } from '@workspace-ui/i18n/translate';
import {
  ArrowUpRightIcon,
  ChevronDownIcon,
  WikiBookIcon,
  WikiDiscussIcon,
  WikiEditIcon,
  WikiHistoryIcon,
  WikiSuccessIcon,
  WikiWarningIcon,
} from '@workspace-ui/icons/interface-icons';
import { type ReactNode, useId, useState } from 'react';
import { RepairLine, RepairSummary } from './repair-summary';
import { RowAction } from './row-action';
import type { ConflictType, WikiConflictRecord } from './wiki-conflict-record';
import { wikiDashboardLabels } from './wiki-dashboard-labels';

interface WikiConflictCardProps {
  record: WikiConflictRecord;
  /** Reserves the type column, also for a record without a type. */
  showsType: boolean;
  /**
   * Three cases: a function edits the record, null shows the edit action without a handler, and
   * undefined replaces it with the action that opens the file.
   */
  onEdit?: ((record: WikiConflictRecord) => void) | null;
  onOpenFile?(): void;
}

const ICON = { width: 14, height: 14 };

export function WikiConflictCard({ record, showsType, onEdit, onOpenFile }: WikiConflictCardProps) {
  const text = wikiDashboardLabels();
  // Ties the expanding button to its evidence list, and stays unique with many cards on a page.
  const evidenceId = useId();
  const [isExpanded, setExpanded] = useState(false);
  const isFixed = record.state === 'fixed';
  const rowClass = `kx-wiki-dashboard__conflict-row${showsType ? ' kx-wiki-dashboard__conflict-row--with-type' : ''}`;

  // Shared by the static and the expandable row below. Only an open conflict gets the chevron, and
  // only a fixed one gets the repair line.
  const row = (
    <>
      <span className={`kx-wiki-dashboard__status kx-wiki-dashboard__status--${record.state}`}>
        {isFixed ? <WikiSuccessIcon {...ICON} /> : <WikiWarningIcon {...ICON} />}
        {isFixed ? text.fixed : text.pendingLabel}
        {!isFixed && <ChevronDownIcon className="kx-wiki-dashboard__expand-icon" width={12} height={12} />}
      </span>
      <span className="kx-wiki-dashboard__issue">
        <span className="kx-wiki-dashboard__issue-title" title={record.description}>
          {record.description}
        </span>
        <span className="kx-wiki-dashboard__issue-reason" title={record.reason}>
          {record.reason}
        </span>
        {isFixed && <RepairLine record={record} />}
      </span>
      <span className="kx-wiki-dashboard__row-details">
        {record.conflictType && <ConflictTypeChip type={record.conflictType} />}
        <span className={`kx-wiki-dashboard__severity kx-wiki-dashboard__severity--${record.severity}`}>
          {text[record.severity]}
        </span>
      </span>
    </>
  );

  // A fixed row can't be a button, because its repair line may contain one. The actions stand
  // outside the row for the same reason. The evidence is hidden rather than removed while
  // collapsed, so `aria-controls` keeps pointing to an existing element.
  return (
    <article className="kx-wiki-dashboard__conflict">
      {isFixed ? (
        <div className={rowClass}>{row}</div>
      ) : (
        <button
          type="button"
          className={rowClass}
          aria-label={record.description}
          aria-expanded={isExpanded}
          aria-controls={evidenceId}
          onClick={() => setExpanded(!isExpanded)}
        >
          {row}
        </button>
      )}
      <div className="kx-wiki-dashboard__actions">
        <CardAction record={record} onEdit={onEdit} onOpenFile={onOpenFile} />
      </div>
      {!isFixed && (
        <dl id={evidenceId} className="kx-wiki-dashboard__evidence" hidden={!isExpanded}>
          <Evidence term={text.reason}>{record.reason}</Evidence>
          <Evidence term={text.occurred}>{timeElement(record.beginTime)}</Evidence>
          <Evidence term={text.fixedAt}>{timeElement(record.fixTime)}</Evidence>
          <Evidence term={text.solution}>{record.fixPlan}</Evidence>
          <Evidence term={text.evidence}>{record.resolutionBasis}</Evidence>
        </dl>
      )}
    </article>
  );
}

function CardAction({ record, onEdit, onOpenFile }: Omit<WikiConflictCardProps, 'showsType'>) {
  const text = wikiDashboardLabels();
  const emit = useEmitEvent();
  // Checked before the handlers, so a fixed conflict offers its repair history even when `onEdit`
  // is given.
  if (record.state === 'fixed') {
    return (
      <RepairSummary record={record}>
        <Button
          variant="text"
          className="kx-wiki-dashboard__action"
          aria-label={text.repairHistory}
          title={text.repairHistory}
        >
          <WikiHistoryIcon {...ICON} />
        </Button>
      </RepairSummary>
    );
  }
  // Compared with undefined and not tested for truth, because null must still show the edit
  // action.
  if (onEdit !== undefined) {
    // The id stands in for an empty description, so that the label still names the conflict.
    const label = fillPlaceholders(text.editConflict, { title: record.description || record.id });
    return (
      <RowAction label={label} onClick={onEdit ? () => onEdit(record) : undefined}>
        <WikiEditIcon {...ICON} />
      </RowAction>
    );
  }
  const open = () => {
    emit('wiki_dashboard_resource_open_click');
    onOpenFile?.();
  };
  // Without `onOpenFile` the handler is undefined, which makes `RowAction` mark itself as
  // disabled, and no event is emitted.
  return (
    <RowAction label={text.open} onClick={onOpenFile && open}>
      <ArrowUpRightIcon {...ICON} />
    </RowAction>
  );
}

function ConflictTypeChip({ type }: { type: ConflictType }) {
  const text = wikiDashboardLabels();
  // Each `ConflictType` needs an entry here, as the result is destructured at once. A human
  // conclusion has no description for the tooltip.
  const { label, description } = {
    fact: { label: text.fact, description: text.factDescription },
    opinion: { label: text.opinion, description: text.opinionDescription },
    human_conclusion: { label: text.humanConclusion, description: undefined },
  }[type];
  return (
    <Tooltip content={description}>
      <span className="kx-wiki-dashboard__conflict-type">
        {type === 'opinion' ? (
          <WikiDiscussIcon width={12} height={12} />
        ) : (
          <WikiBookIcon width={12} height={12} />
        )}
        {label}
      </span>
    </Tooltip>
  );
}

/**
 * Any falsy child, such as an empty plan or the null for a missing time, shows as a dash, so the
 * term never stands without a value.
 */
function Evidence({ term, children }: { term: string; children: ReactNode }) {
  return (
    <>
      <dt>{term}</dt>
      <dd>{children || '—'}</dd>
    </>
  );
}

/**
 * `Date` counts in milliseconds, hence the factor: 86400 gives 1970-01-02T00:00:00.000Z, in UTC.
 * Only null means no time, so 0 still shows as the epoch. The number must be finite and within the
 * range of `Date`, or `toISOString` throws.
 */
function timeElement(seconds: number | null): ReactNode {
  if (seconds === null) return null;
  const iso = new Date(seconds * 1000).toISOString();
  return <time dateTime={iso}>{iso}</time>;
}
