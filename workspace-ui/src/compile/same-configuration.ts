import { type MergedChanges, mergeChanges, type RecordVersions } from '@ui-base/records/merge-changes';
import { canonicalHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import type { CompileConfigUpdateInput } from '@workspace-ui/server/compile-records';
import { sameSchedule } from './schedule';
import { skillFileUri } from './uri-rules';

type Configuration = CompileConfigUpdateInput;
type Equality = (a: Configuration, b: Configuration) => boolean;

const unchanged: Equality = () => true;

/** How to compare each field, since the server may spell a value in another way than it was sent. */
const EQUALITIES: Record<keyof Configuration, Equality> = {
  // No form changes these two.
  compileName: unchanged,
  additionalArgs: unchanged,
  toUri: (a, b) => canonicalHalvetUri(a.toUri) === canonicalHalvetUri(b.toUri),
  skillUri: (a, b) => canonicalSkillFileUri(a.skillUri) === canonicalSkillFileUri(b.skillUri),
  sources: (a, b) => sameSourceSet(a.sources, b.sources),
  instruction: (a, b) => (a.instruction ?? '') === (b.instruction ?? ''),
  modelName: (a, b) => (a.modelName ?? '') === (b.modelName ?? ''),
  teamStandards: (a, b) => sameSourceSet(a.teamStandards ?? [], b.teamStandards ?? []),
  // The switch and the schedule are one setting, so a merge never takes them from two people.
  autoUpdate: sameUpdates,
  schedule: sameUpdates,
};

/** Whether saving the second configuration over the first would change nothing. */
export const sameConfiguration: Equality = (a, b) =>
  a.compileName === b.compileName && Object.values(EQUALITIES).every((isSame) => isSame(a, b));

/** Lays a user's changes over the stored configuration, which somebody else may have changed meanwhile. */
export const mergeConfiguration = (versions: RecordVersions<Configuration>): MergedChanges<Configuration> =>
  // Stored configurations have further fields.
  mergeChanges(versions, (field, a, b) => EQUALITIES[field]?.(a, b) ?? true);

/** Whether two lists name the same directories, in any order. */
export function sameSourceSet(a: readonly string[], b: readonly string[]): boolean {
  const first = new Set(a.map(canonicalHalvetUri));
  const second = new Set(b.map(canonicalHalvetUri));
  return first.size === second.size && [...first].every((path) => second.has(path));
}

/** A paused task without a schedule is the same as one that would resume an earlier schedule. */
function sameUpdates(a: Configuration, b: Configuration): boolean {
  if (a.autoUpdate !== b.autoUpdate) return false;
  return sameSchedule(a.schedule, b.schedule) || (!a.autoUpdate && !(a.schedule && b.schedule));
}

function canonicalSkillFileUri(uri: string | null | undefined): string {
  return uri?.trim() ? skillFileUri(canonicalHalvetUri(uri)) : '';
}
