import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import { interactionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import type { ScheduleValue } from '@workspace-ui/components/halvet-bot/cards/interaction-request';

export function describeSchedule({ mode, time = '', weekday = 1 }: ScheduleValue, timezone?: string): string {
  const { scheduleNone, weekdays } = interactionTexts();
  if (mode === 'none') return scheduleNone;
  const { daily, weekly } = compileCardLabels();
  const when = mode === 'daily' ? daily(time) : weekly(weekdays[weekday - 1] ?? '', time);
  return timezone ? `${when} (${timezone})` : when;
}
