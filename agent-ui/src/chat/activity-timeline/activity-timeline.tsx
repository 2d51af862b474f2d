/*
 * Draws the whole timeline: a header button with the status and total duration, and below it one
 * row per entry while it is open. Items pass through the rollup helpers for status and grouping,
 * and each entry then becomes either a group row or an item view with its own context. Two pieces
 * of state live here, the user's choice to open or close the timeline and the ids of the expanded
 * rows. Everything else is worked out again on each render, so changed items show at once.
 */
import './activity-timeline.css';
import './activity-details.css';
import { classNames } from '@ui-base/text/class-names';
import { type CSSProperties, type ReactNode, useState } from 'react';
import { ChevronDownIcon } from '../chat-icons';
import { formatActivityDuration } from './activity-formats';
import { type ActivityItem, isRunGroup } from './activity-item';
import { DEFAULT_MAX_OUTPUT_LINES } from './activity-parts';
import {
  type ActivityCallbacks,
  type ActivityRenderer,
  type ActivityRendererContext,
  activityComponents,
} from './activity-renderer';
import {
  defaultTimelineExpanded,
  groupCommandRuns,
  rollupActivityStatus,
  sumItemDurations,
} from './activity-rollup';
import { ActivityItemView } from './renderers/activity-item-view';
import { CommandRunGroupActivity } from './renderers/command-run-group-activity';
import { SimpleTimeline } from './simple-timeline';
import { useActivityLook } from './use-activity-look';

export interface ActivityTimelineProps extends ActivityCallbacks {
  items: readonly ActivityItem[];
  density?: 'comfortable' | 'compact';
  defaultCollapseCompleted?: boolean;
  defaultExpanded?: boolean;
  /**
   * Replaces the sum of the item durations, for instance when steps overlapped and the sum would
   * be too long.
   */
  durationMs?: number;
  statusLabel?: ReactNode;
  maxOutputLines?: number;
  /** By item type. A renderer for "command" also switches the grouping of shell runs off. */
  renderers?: Readonly<Record<string, ActivityRenderer>>;
  /**
   * When given, these ids decide which rows are open, and the caller has to apply what
   * `onExpandedItemIdsChange` reports. A group is addressed by its built id: commands a and b make
   * "command-run-group-a-b".
   */
  expandedItemIds?: readonly string[];
  defaultExpandedItemIds?: readonly string[];
  className?: string;
  style?: CSSProperties;
  empty?: ReactNode;
  onExpandedItemIdsChange?(ids: string[]): void;
}

/** Shows what an agent did for one reply. It opens and closes with the status until the user clicks its header. */
export function ActivityTimeline({
  items,
  density = 'comfortable',
  defaultCollapseCompleted = true,
  defaultExpanded,
  durationMs = sumItemDurations(items),
  statusLabel,
  maxOutputLines = DEFAULT_MAX_OUTPUT_LINES,
  renderers = {},
  expandedItemIds,
  defaultExpandedItemIds = [],
  className,
  style,
  empty,
  onExpandedItemIdsChange,
  ...callbacks
}: ActivityTimelineProps) {
  const { t, classes } = useActivityLook();
  // Undefined until the header is clicked, which lets the timeline follow the status. After that,
  // true or false wins over both the status and `defaultExpanded`.
  const [chosenOpen, setChosenOpen] = useState<boolean>();
  const [ownIds, setOwnIds] = useState(defaultExpandedItemIds);
  // Has to stay below the hooks, since React needs the same hooks on every render, whether or not
  // there are items.
  if (!items.length) return empty;

  const status = rollupActivityStatus(items);
  const open = chosenOpen ?? defaultTimelineExpanded(items, defaultCollapseCompleted, defaultExpanded);
  const ids = expandedItemIds ?? ownIds;
  const renderEntry = (item: ActivityItem) => {
    const expanded = ids.includes(item.id);
    const setExpanded = (next: boolean) => {
      // The Set keeps an id from being listed twice. With ids a and b, closing a leaves b, and
      // opening c gives a, b, c.
      const changed = next ? [...new Set([...ids, item.id])] : ids.filter((id) => id !== item.id);
      // The own list is updated even if the caller controls the ids, but it is read only when
      // `expandedItemIds` is undefined.
      setOwnIds(changed);
      onExpandedItemIdsChange?.(changed);
    };
    // Groups leave here, so they never reach a custom renderer, and below this point `item` is a
    // single item as the context requires.
    if (isRunGroup(item)) {
      return (
        <CommandRunGroupActivity
          key={item.id}
          group={item}
          expanded={expanded}
          maxOutputLines={maxOutputLines}
          onExpandedChange={setExpanded}
        />
      );
    }
    const context: ActivityRendererContext = {
      item,
      status: item.status,
      expanded,
      setExpanded,
      maxOutputLines,
      callbacks,
      components: activityComponents,
      // Binds the item, so views pass just the event type and its payload.
      emit: (type, payload) => callbacks.onItemEvent?.(type, item, payload),
    };
    return (
      <ActivityItemView
        key={item.id}
        context={context}
        renderer={Object.hasOwn(renderers, item.type) ? renderers[item.type] : undefined}
      />
    );
  };

  // The header toggles from the state on display, so the first click on a timeline that the status
  // opened closes it. Rows are mounted only while it is open: closing it discards their local
  // state, but not the expanded ids, which are kept above. The lookup of a renderer uses
  // `Object.hasOwn`, so that a custom type named like an inherited object property doesn't pick up
  // that property.
  return (
    <section
      className={classNames(classes('activityTimeline', `activityTimeline--${density}`), className)}
      style={style}
      data-status={status}
    >
      <button
        type="button"
        className={classes('processToggle')}
        aria-expanded={open}
        onClick={() => setChosenOpen(!open)}
      >
        {statusLabel ?? t(`status.${status}`)}
        {durationMs !== undefined && (
          <span className={classes('processToggle__duration')}>{formatActivityDuration(durationMs)}</span>
        )}
        <ChevronDownIcon
          width={18}
          height={18}
          className={classes('processToggle__chevron', open && 'processToggle__chevron--expanded')}
        />
      </button>
      <div className={classes('processRule')} />
      {open && (
        <div className={classes('processBody')}>
          {(renderers.command ? items : groupCommandRuns(items)).map(renderEntry)}
        </div>
      )}
    </section>
  );
}

// Lets callers reach the simple variant through the main component, without another import.
ActivityTimeline.SimpleTimeline = SimpleTimeline;
