import { isSystemScopeUri, trimResourceUri } from '@ui-base/resource-uri/halvet-uri';

const MEMORIES = '^halvet://(?:user/[^/]+|~)(?:/peers/[^/]+)?/memories';
const MEMORY = new RegExp(`${MEMORIES}(?:/|$)`);
const EXPERIENCE_DIRECTORY = new RegExp(`${MEMORIES}/experiences$`);
const EXPERIENCE_FILE = new RegExp(String.raw`${MEMORIES}/experiences/[^/]*\.[mM][dD]$`);
const GENERATED_MEMORY = new RegExp(
  String.raw`${MEMORIES}/(?:(?:identity|soul)\.md$|(?:experiences|preferences|entities|cases|trajectories|events)/.)`,
  'i',
);

const matches = (pattern: RegExp) => (uri: string) => pattern.test(trimResourceUri(uri));

export const isMarkdownFile = matches(/\.md$/i);

/** The abstract or the overview that the server derives for a directory. */
export const isSummaryFile = matches(/\/\.(?:abstract|overview)\.md$/i);

export const isRelationsFile = matches(/\/\.relations\.json$/i);

export const isExperienceDirectory = matches(EXPERIENCE_DIRECTORY);

export const isExperienceFile = matches(EXPERIENCE_FILE);

/** A memory that the server writes by itself. The user's profile is not one. */
export const isGeneratedMemory = matches(GENERATED_MEMORY);

export const isMemoryUri = (uri: string): boolean =>
  MEMORY.test(uri.replace(/\?.*$/s, '').replace(/(?<!:)\/{2,}/g, '/'));

/** Whether each line is a statement of its own, so that a paragraph must not join them. */
export const hasStatementPerLine = (uri: string): boolean => isMemoryUri(uri) || isSummaryFile(uri);

export const isEditableTextFile = (uri: string): boolean =>
  /\.(?:md|jsonl?|txt|ya?ml)$/i.test(trimResourceUri(uri)) && !isSystemScopeUri(uri) && !isSummaryFile(uri);

export const isVersionableFile = (uri: string): boolean => isEditableTextFile(uri) && !isRelationsFile(uri);

/** Whether a pack can be exported from the node, or imported into it. */
export function isPackableUri(uri: string): boolean {
  const trimmed = trimResourceUri(uri);
  return (
    /^halvet:\/\/(?:resources|user|~)(?:\/|$)/.test(trimmed) &&
    !trimmed.endsWith('/.relations.json') &&
    !/^halvet:\/\/resources\/\.watch_tasks\.json(?:\.bak|\.tmp)?$/.test(trimmed)
  );
}
