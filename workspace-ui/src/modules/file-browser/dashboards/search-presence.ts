import { type IdentifyUri, isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import type { WikiConflictSummary } from '@workspace-ui/server/wiki-conflicts';
import { selfAndAncestors } from './dashboard-detector';

/** Whether unresolved conflicts lie at or below a URI identity. Undefined when the source can't tell. */
export type ConflictPresence = (identity: string) => boolean | undefined;

export interface SearchedDirectory {
  directory: string;
  summary: WikiConflictSummary;
  /** The files that the tree showed as conflicting when the summary arrived. */
  flaggedOnArrival: ReadonlySet<string>;
}

/** Answers from the nearest search. A tag that the tree shows only since that search counts as a new conflict. */
export function createSearchPresence(
  searched: readonly SearchedDirectory[],
  flagged: ReadonlySet<string>,
  identifyUri: IdentifyUri,
): ConflictPresence {
  const withAncestors = (files: readonly string[]) =>
    new Set(files.flatMap((file) => [...selfAndAncestors(identifyUri(file))]));
  const nearestFirst = searched
    .toSorted((a, b) => b.directory.length - a.directory.length)
    .map(({ directory, summary, flaggedOnArrival }) => ({
      directory,
      limited: summary.limited,
      found: withAncestors(summary.files),
      flaggedSince: withAncestors([...flagged].filter((file) => !flaggedOnArrival.has(file))),
    }));

  return (identity) => {
    for (const { directory, limited, found, flaggedSince } of nearestFirst) {
      if (!isSameOrDescendant(identity, directory)) continue;
      if (found.has(identity)) return true;
      if (!limited) return flaggedSince.has(identity);
    }
    return undefined;
  };
}
