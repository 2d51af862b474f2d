/*
 * Derives what the timeline shows as a whole from its items: one status, whether it starts open,
 * the total duration and the grouping of shell commands. The functions are pure, and the first
 * three look inside groups, so grouping doesn't change their results.
 */
import {
  type ActivityItem,
  type ActivityStatus,
  type CommandItem,
  isCommand,
  isRunGroup,
  isRunTypeCommand,
  type SingleActivityItem,
} from './activity-item';

/**
 * The order is the rule: the first of these that occurs wins, so one failed item outweighs ten
 * running ones.
 */
const BY_URGENCY = ['failed', 'pendingApproval', 'running', 'queued'] as const;

export function rollupActivityStatus(items: readonly ActivityItem[]): ActivityStatus {
  const statuses = ungroup(items).map(({ status }) => status);
  const allDeclined = statuses.length > 0 && statuses.every((status) => status === 'declined');
  // Declined wins only if every item is declined. Declined plus success gives success, and so does
  // an empty list.
  return BY_URGENCY.find((status) => statuses.includes(status)) ?? (allDeclined ? 'declined' : 'success');
}

export function defaultTimelineExpanded(
  items: readonly ActivityItem[],
  defaultCollapseCompleted: boolean,
  defaultExpanded?: boolean,
): boolean {
  if (defaultExpanded !== undefined) return defaultExpanded;
  const status = rollupActivityStatus(items);
  // Running, failed and pending items open the timeline, while queued and declined ones leave it
  // closed.
  return status === 'success' ? !defaultCollapseCompleted : status !== 'queued' && status !== 'declined';
}

export function sumItemDurations(items: readonly ActivityItem[]): number | undefined {
  // The empty array drops unknown durations but keeps 0. If none is known the sum is undefined, so
  // no duration is shown rather than "0ms".
  const durations = ungroup(items).flatMap(({ durationMs }) => durationMs ?? []);
  return durations.length ? durations.reduce((sum, duration) => sum + duration) : undefined;
}

/** Joins each run of two or more shell commands into one entry. */
export function groupCommandRuns(items: readonly ActivityItem[]): ActivityItem[] {
  // Only shell commands are wrapped in arrays here, so an array as the last entry means that the
  // run is still going on. Other items, reads included, end it.
  const entries: (ActivityItem | CommandItem[])[] = [];
  for (const item of items) {
    const last = entries.at(-1);
    if (!isCommand(item) || !isRunTypeCommand(item)) entries.push(item);
    else if (Array.isArray(last)) last.push(item);
    else entries.push([item]);
  }
  return entries.flatMap((entry): ActivityItem | ActivityItem[] => {
    // A run of one is returned as its array, which `flatMap` unwraps to the plain item.
    if (!Array.isArray(entry) || entry.length === 1) return entry;
    return {
      id: `command-run-group-${entry.map(({ id }) => id).join('-')}`,
      type: 'commandRunGroup',
      items: entry,
    };
  });
}

function ungroup(items: readonly ActivityItem[]): SingleActivityItem[] {
  return items.flatMap((item): readonly SingleActivityItem[] => (isRunGroup(item) ? item.items : [item]));
}
