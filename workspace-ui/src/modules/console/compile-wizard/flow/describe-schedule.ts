/*
 * Puts a schedule into words with the card's labels, for confirmation rows and answer summaries
 * alike.
 */
import { describeSchedule, type ScheduleDraft } from '@workspace-ui/compile/schedule';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import { interactionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';

export function describeCardSchedule(schedule: ScheduleDraft, timezone?: string): string {
  const { scheduleNone: none, weekdays } = interactionTexts();
  const { daily, weekly } = compileCardLabels();
  const text = describeSchedule(schedule, {
    none,
    daily,
    // Weekdays count from 1 but the names from 0, so weekday 1 takes `weekdays[0]`.
    weekly: (weekday, time) => weekly(weekdays[weekday - 1] ?? '', time),
  });
  // Without a schedule, a timezone would say nothing.
  return timezone && schedule.mode !== 'none' ? `${text} (${timezone})` : text;
}
