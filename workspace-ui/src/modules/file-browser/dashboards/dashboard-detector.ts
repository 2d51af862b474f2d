import { type IdentifyUri, isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import type { CompileTargetEntry } from '@workspace-ui/compile/compile-targets';
import { COMPILE_TARGET_TAG } from '@workspace-ui/server/files';
import { isExperienceDirectory, isExperienceFile } from '@workspace-ui/server/path-rules';
import { CONFLICT_TAG } from '@workspace-ui/server/wiki-conflicts';
import type { DashboardDescriptor } from '../model/dashboard-descriptor';

export interface TaggedNode {
  uri: string;
  tags?: readonly string[];
}

/** `pendingOverride` replaces the weaker evidence of conflicts: the node's own tag and the registry's count. */
export type DetectDashboard = (uri: string, pendingOverride?: boolean) => DashboardDescriptor | undefined;

/** Indexes the known nodes once, so that detecting the dashboards of all rows takes linear time. */
export function createDashboardDetector(
  knownNodes: readonly TaggedNode[],
  targets: readonly CompileTargetEntry[],
  identifyUri: IdentifyUri,
): DetectDashboard {
  const roots = targets.map((target) => ({ ...target, to: identifyUri(target.to) }));
  const conflicted = new Set<string>();
  const withConflictTag = new Set<string>();
  for (const { uri, tags = [] } of knownNodes) {
    if (tags.includes(COMPILE_TARGET_TAG)) roots.push({ to: identifyUri(uri) });
    if (tags.some((tag) => tag.startsWith('has_conflict='))) withConflictTag.add(identifyUri(uri));
    if (tags.includes(CONFLICT_TAG))
      for (const path of selfAndAncestors(identifyUri(uri))) conflicted.add(path);
  }
  // The nearest root wins. The sort is stable, so a registry entry wins over a tag of the same directory.
  roots.sort((a, b) => b.to.length - a.to.length);

  return (uri, pendingOverride) => {
    if (isExperienceDirectory(uri) || isExperienceFile(uri)) return { kind: 'experience', uri };
    const identity = identifyUri(uri);
    const root = roots.find(({ to }) => isSameOrDescendant(identity, to));
    if (!root) return undefined;
    const isRoot = root.to === identity;
    const byRegistry = isRoot && root.conflicts_num !== undefined ? root.conflicts_num > 0 : undefined;
    const byOwnTag = withConflictTag.has(identity) ? false : undefined;
    const pendingConflicts = conflicted.has(identity) || (pendingOverride ?? byOwnTag ?? byRegistry);
    return { kind: 'wiki', uri, targetUri: root.to, isRoot, pendingConflicts };
  };
}

/** A URI followed by its ancestors, down to its namespace. */
export function* selfAndAncestors(uri: string): Generator<string> {
  for (
    let path = uri;
    !path.endsWith('/') && path.includes('/');
    path = path.slice(0, path.lastIndexOf('/'))
  ) {
    yield path;
  }
}
