/*
 * Provides the row that opens to show details, and the button that forms its clickable line. The
 * disclosure decides whether there is anything to open and who owns the open state, and the button
 * only displays that and reports clicks. Both depend on one details id: the disclosure hands it
 * over if the row can expand, and its absence turns the chevron, the ARIA attributes and the click
 * off together.
 */
import { type ReactNode, useState } from 'react';
import { ChevronDownIcon } from '../chat-icons';
import { ActivityStatusIcon } from './activity-parts';
import { useActivityLook } from './use-activity-look';

export interface ActivityToolDisclosureProps {
  id: string;
  status: string;
  icon: ReactNode;
  title: ReactNode;
  /** Without it the row can't be expanded. */
  detail?: ReactNode;
  trailing?: ReactNode;
  /**
   * If set, the caller owns the state and must react to `onExpandedChange`. If undefined, the row
   * keeps its own, starting from `defaultExpanded`, which is read on the first render only.
   */
  expanded?: boolean;
  defaultExpanded?: boolean;
  /**
   * Blocks the toggle but doesn't close the row: details that are already open stay visible.
   */
  disabled?: boolean;
  onExpandedChange?(expanded: boolean): void;
}

/** One row of the timeline, which opens to show its details. */
export function ActivityToolDisclosure(props: ActivityToolDisclosureProps) {
  const { id, status, detail } = props;
  const { classes } = useActivityLook();
  const [ownExpanded, setOwnExpanded] = useState(props.defaultExpanded ?? false);
  // Tests the values that React draws as nothing in a usual `condition && <View />`. Plain
  // truthiness would also refuse a detail of 0.
  const expandable = detail !== undefined && detail !== null && detail !== false;
  // Without a detail the row counts as closed, even if the caller says it is expanded.
  const expanded = expandable && (props.expanded ?? ownExpanded);
  const toggle = () => {
    // The own state is changed only in the uncontrolled case, but the callback hears of the new
    // value in both.
    if (props.expanded === undefined) setOwnExpanded(!expanded);
    props.onExpandedChange?.(!expanded);
  };
  // `trailing` stands beside the button, not inside it, so it may hold controls of its own: HTML
  // doesn't allow a button within a button.
  return (
    <div className={classes('toolBlock')} data-status={status}>
      <div className={classes('toolHeader')}>
        <ActivitySummaryRow
          variant="tool"
          icon={props.icon}
          title={props.title}
          status={status}
          controls={expandable ? `${id}-details` : undefined}
          expanded={expanded}
          disabled={props.disabled}
          onToggle={toggle}
        />
        {props.trailing}
      </div>
      {expanded && (
        <div id={`${id}-details`} className={classes('toolDetailsWrap')}>
          {detail}
        </div>
      )}
    </div>
  );
}

interface ActivitySummaryRowProps {
  variant: 'tool' | 'command';
  icon?: ReactNode;
  title: ReactNode;
  status?: string;
  /** The id of the details. Without it the row can't be expanded. */
  controls: string | undefined;
  expanded: boolean;
  disabled?: boolean;
  onToggle(): void;
}

export function ActivitySummaryRow({
  variant,
  icon,
  title,
  status,
  controls,
  expanded,
  disabled,
  onToggle,
}: ActivitySummaryRowProps) {
  const { classes } = useActivityLook();
  const row = variant === 'tool' ? 'toolRow' : 'commandRunSummary';
  // Pairs the shared class with that of the variant: "icon" in a tool row gives
  // "activitySummaryRow__icon" and "toolRow__icon".
  const part = (name: string) => [`activitySummaryRow__${name}`, `${row}__${name}`];
  // For a row that can't expand, undefined leaves the ARIA attributes out altogether, so it isn't
  // announced as a collapsed one.
  return (
    <button
      type="button"
      className={classes('activitySummaryRow', `activitySummaryRow--${variant}`, row)}
      disabled={disabled || !controls}
      aria-expanded={controls ? expanded : undefined}
      aria-controls={controls}
      onClick={onToggle}
    >
      {variant === 'tool' && <span className={classes(...part('icon'))}>{icon}</span>}
      <span
        className={classes(
          'activitySummaryRow__title',
          variant === 'tool' ? 'toolRow__title' : 'commandRunSummary__text',
        )}
      >
        {title}
      </span>
      {status && (
        <span className={classes(...part('status'))}>
          <ActivityStatusIcon status={status} />
        </span>
      )}
      {controls && (
        <ChevronDownIcon
          width={18}
          height={18}
          className={classes(...part('chevron'), ...(expanded ? part('chevron--expanded') : []))}
        />
      )}
    </button>
  );
}
