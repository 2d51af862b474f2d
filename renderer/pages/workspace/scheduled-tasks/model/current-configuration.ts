import type { CompileConfigRecord } from '@workspace-ui/server/compile-records';
import { scheduleLabelOf } from './schedule-label';
import type { Translate } from './translate';

/** A configuration as the details drawer shows it. */
export interface CurrentConfiguration {
  sources: string[];
  toUri: string;
  skillUri: string;
  instruction: string | null;
  scheduleLabel: string;
  nextRunAt: string | null;
}

export const toCurrentConfiguration = (config: CompileConfigRecord, t: Translate): CurrentConfiguration => ({
  sources: config.sources,
  toUri: config.toUri,
  skillUri: config.skillUri,
  instruction: config.instruction,
  scheduleLabel: scheduleLabelOf(config.autoUpdate, config.schedule, t),
  nextRunAt: config.nextTriggeredSlot,
});

/** A text that changes with any field of the value. */
export const revisionOf = (value: unknown): string => JSON.stringify(value) ?? '';

/** Like `revisionOf`, but without the times of runs: a run that ends must not reset an open editor. */
export function editableRevisionOf(config: CompileConfigRecord | undefined): string {
  if (!config) return '';
  const { firstTaskCreatedAtSeconds, lastRunAtSeconds, lastTriggeredSlot, nextTriggeredSlot, ...editable } =
    config;
  return revisionOf(editable);
}
