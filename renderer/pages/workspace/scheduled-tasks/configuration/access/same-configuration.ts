/*
 * Decides whether an update means the same as the loaded configuration, by bringing both sides to
 * a common form before comparing them.
 */
import { canonicalHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import { skillFileUri } from '@workspace-ui/components/context-picker/compile/compile-uri-rules';
import type { CompileConfigRecord, CompileConfigUpdateInput } from '@workspace-ui/server/compile-records';
import { sameSourceSet } from '../selection/selection-rules';

/** Whether saving the input would change nothing. */
export function sameConfiguration(loaded: CompileConfigRecord, input: CompileConfigUpdateInput): boolean {
  // Absent optional fields equal empty ones. The schedule counts only if the input turns automatic
  // updates on, so a new schedule with `autoUpdate` false is no change.
  return (
    loaded.compileName === input.compileName &&
    canonicalHalvetUri(loaded.toUri) === canonicalHalvetUri(input.toUri) &&
    canonicalSkillFileUri(loaded.skillUri) === canonicalSkillFileUri(input.skillUri) &&
    sameSourceSet(loaded.sources, input.sources) &&
    (loaded.instruction ?? '') === (input.instruction ?? '') &&
    (loaded.modelName ?? '') === (input.modelName ?? '') &&
    sameSourceSet(loaded.teamStandards ?? [], input.teamStandards ?? []) &&
    loaded.autoUpdate === input.autoUpdate &&
    (!input.autoUpdate || scheduleKey(loaded.schedule) === scheduleKey(input.schedule))
  );
}

/**
 * Null, undefined and blank URIs all become '', so they equal each other.
 */
function canonicalSkillFileUri(uri: string | null | undefined): string {
  return uri?.trim() ? skillFileUri(canonicalHalvetUri(uri)) : '';
}

/**
 * A weekly schedule with only hour 9 set gives "weekly,9,0,1". For other frequencies a leftover
 * weekday is ignored: monthly at 9 gives "monthly,9,0,".
 */
function scheduleKey(schedule: CompileConfigRecord['schedule'] | undefined): string {
  if (!schedule) return '';
  const { frequency, hour, minute, weekday } = schedule;
  return [frequency, hour ?? 0, minute ?? 0, frequency === 'weekly' ? (weekday ?? 1) : ''].join();
}
