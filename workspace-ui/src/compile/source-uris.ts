import { isBelow } from '@shared/slash-paths';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import { expandHomeAlias, isSystemScopeUri, userRootUri } from '@ui-base/resource-uri/halvet-uri';
import { normalizeHalvetUri, targetUriProblem } from './uri-rules';

export interface SourceTargetRelation {
  source: string;
  relation: 'same' | 'inside-source' | 'contains-source';
}

export const distinct = <T>(items: readonly T[]): T[] => [...new Set(items)];

export const uniqueLines = (text: string): string[] =>
  distinct(text.split('\n').map((line) => line.trim())).filter(Boolean);

/** Returns the distinct URIs of a text with one per line, or nothing if a line is invalid or read-only. */
export function parseSourceUris(text: string): string[] | undefined {
  const uris = uniqueLines(text).map(normalizeHalvetUri);
  return uris.every((uri): uri is string => uri !== undefined && !isSystemScopeUri(uri))
    ? distinct(uris)
    : undefined;
}

export function withoutReadOnlyLines(text: string): string {
  const lines = uniqueLines(text);
  return lines.some(isSystemScopeUri) ? lines.filter((line) => !isSystemScopeUri(line)).join('\n') : text;
}

/** Returns the normalised URI if it is acceptable as a target. */
export function validTarget(text = ''): string | undefined {
  const uri = normalizeHalvetUri(text);
  return uri && !targetUriProblem(uri) ? uri : undefined;
}

/** Returns a spelling in which two URIs of the same place are equal. */
export const comparableUri = (uri: string, userId: string | undefined): string =>
  displayHalvetUri(expandHomeAlias(uri, userId && userRootUri(userId)));

/** Returns the first source that the target overlaps, and how. */
export function sourceTargetRelation(
  target: string,
  sources: readonly string[],
  userId?: string,
): SourceTargetRelation | undefined {
  const targetPath = comparableUri(target, userId);
  for (const source of sources) {
    const sourcePath = comparableUri(source, userId);
    if (targetPath === sourcePath) return { source, relation: 'same' };
    if (isBelow(targetPath, sourcePath)) return { source, relation: 'inside-source' };
    if (isBelow(sourcePath, targetPath)) return { source, relation: 'contains-source' };
  }
  return undefined;
}
