import { canonicalHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import type { CompileConfigRecord, CompileConfigUpdateInput } from '@workspace-ui/server/compile-records';
import { sameSchedule } from './schedule';
import { skillFileUri } from './uri-rules';

/** Whether saving the input would change nothing. */
export function sameConfiguration(loaded: CompileConfigRecord, input: CompileConfigUpdateInput): boolean {
  return (
    loaded.compileName === input.compileName &&
    canonicalHalvetUri(loaded.toUri) === canonicalHalvetUri(input.toUri) &&
    canonicalSkillFileUri(loaded.skillUri) === canonicalSkillFileUri(input.skillUri) &&
    sameSourceSet(loaded.sources, input.sources) &&
    (loaded.instruction ?? '') === (input.instruction ?? '') &&
    (loaded.modelName ?? '') === (input.modelName ?? '') &&
    sameSourceSet(loaded.teamStandards ?? [], input.teamStandards ?? []) &&
    loaded.autoUpdate === input.autoUpdate &&
    (!input.autoUpdate || sameSchedule(loaded.schedule, input.schedule))
  );
}

/** Whether two lists name the same directories, in any order. */
export function sameSourceSet(a: readonly string[], b: readonly string[]): boolean {
  const first = new Set(a.map(canonicalHalvetUri));
  const second = new Set(b.map(canonicalHalvetUri));
  return first.size === second.size && [...first].every((path) => second.has(path));
}

function canonicalSkillFileUri(uri: string | null | undefined): string {
  return uri?.trim() ? skillFileUri(canonicalHalvetUri(uri)) : '';
}
