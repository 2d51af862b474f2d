/*
 * Shows how a conflict was repaired, both as a line in the conflict's row and as a popover with
 * the details. The line opens the popover through its own button, while other components can wrap
 * a trigger of their own. Both name the repairer through the same byline.
 */
import { Popover } from '@ui-base/controls/floating/popover';
import type { TriggerElement } from '@ui-base/controls/floating/use-trigger';
import { Button } from '@ui-base/controls/primitives/button';
import { UserAvatar } from '@workspace-ui/components/user-avatar/user-avatar';
import { fillPlaceholders } from '@workspace-ui/i18n/translate';
import type { WikiConflictRecord } from './wiki-conflict-record';
import { wikiDashboardLabels } from './wiki-dashboard-labels';

/** A popover that tells how a conflict was repaired and by whom. */
export function RepairSummary({
  record,
  children,
}: {
  record: WikiConflictRecord;
  /**
   * The element that opens the popover when clicked.
   */
  children: TriggerElement;
}) {
  const text = wikiDashboardLabels();
  // A plan of only blanks counts as absent and gives way to the fallback text. The repairer is
  // left out when unknown.
  const content = (
    <>
      <h4>{text.repairSummary}</h4>
      <p>{record.fixPlan.trim() || text.repairSummaryUnavailable}</p>
      {record.resolvedBy && (
        <p className="kx-wiki-dashboard__repair-operator">
          {text.resolvedBy}
          <RepairByline name={record.resolvedBy} wording={text.repairBy} />
        </p>
      )}
    </>
  );
  return (
    <Popover
      trigger="click"
      placement="top"
      className="kx-wiki-dashboard__repair-summary"
      ariaLabel={text.repairSummary}
      content={content}
    >
      {children}
    </Popover>
  );
}

/** The line under a fixed conflict: who repaired it, else the plan. */
export function RepairLine({ record }: { record: WikiConflictRecord }) {
  const text = wikiDashboardLabels();
  const { resolvedBy, resolutionSource, fixPlan } = record;
  // Without a known repairer there is no button for details, just the plan, and nothing at all
  // when the plan is blank.
  if (!resolvedBy) {
    return fixPlan.trim() ? (
      <p className="kx-wiki-dashboard__solution">{`${text.solution}: ${fixPlan}`}</p>
    ) : null;
  }
  return (
    <div className="kx-wiki-dashboard__solution">
      <RepairByline
        name={resolvedBy}
        wording={resolutionSource === 'automatic' ? text.repairByDetail : text.repairBy}
      />
      <RepairSummary record={record}>
        <Button variant="text" size="small">
          {text.repairDetails}
        </Button>
      </RepairSummary>
    </div>
  );
}

/**
 * The avatar is hidden from assistive technology, so the name has to be part of the wording.
 */
function RepairByline({ name, wording }: { name: string; wording: string }) {
  // Also used as the title, so the full text stays readable where the layout cuts it off.
  const byline = fillPlaceholders(wording, { name });
  return (
    <span className="kx-wiki-dashboard__repair-byline" title={byline}>
      <UserAvatar name={name} compact />
      {byline}
    </span>
  );
}
