import { isSystemScopeUri, ROOT_URI } from '@ui-base/resource-uri/halvet-uri';

export type TargetProblem = 'targetReadOnly' | 'targetNamespaceRoot' | 'targetSkillNamespace';

export const SKILL_FILE_NAME = 'SKILL.md';

const NAMESPACE_ROOT =
  /^halvet:\/\/(?:resources|(?:~|user\/[^/]+)(?:\/peers\/[^/]+)?\/(?:resources|memories))\/?$/;
const INSIDE_SKILLS = /^halvet:\/\/(?:agent|~|user\/[^/]+)\/skills\/[^/]/;

/** Returns a typed URI without its trailing slash, or nothing when it could name another place than it seems to. */
export function normalizeHalvetUri(text: string): string | undefined {
  const uri = text.trim().replace(/\/$/, '');
  if (!uri.startsWith(ROOT_URI) || /[\s?#\\]/.test(uri)) return undefined;
  return uri.slice(ROOT_URI.length).split('/').every(isPlainSegment) ? uri : undefined;
}

/** Returns the spelling in which a compile task names a listed entry, since listings don't encode names. */
export const encodeListedUri = (uri: string): string =>
  uri.replace(/[\s?#%]/g, (match) => encodeURIComponent(match));

/** Encodes only what a compile task doesn't accept, as the bot may have encoded the URI already. */
export const encodeSuggestedUri = (uri: string): string =>
  uri.trim().replace(/[\s?#]|%(?![0-9a-f]{2})/gi, (match) => encodeURIComponent(match));

/** Whether the URI is the root of a resource or memory namespace. */
export const isNamespaceRoot = (uri: string): boolean => NAMESPACE_ROOT.test(uri);

/** Returns why a compile task can't write into this directory, if there is a reason. */
export function targetUriProblem(uri: string): TargetProblem | undefined {
  if (isSystemScopeUri(uri)) return 'targetReadOnly';
  if (isNamespaceRoot(uri)) return 'targetNamespaceRoot';
  return INSIDE_SKILLS.test(uri) ? 'targetSkillNamespace' : undefined;
}

/** Whether a new directory below the URI would be an acceptable target. */
export function isWritableParentCandidate(uri: string): boolean {
  const parent = normalizeHalvetUri(uri);
  return parent !== undefined && !targetUriProblem(`${parent}/child`);
}

/** A skill is named either by its directory or by the `SKILL.md` in it. */
export const isSkillFileUri = (uri: string): boolean => uri.endsWith(`/${SKILL_FILE_NAME}`);

export const skillFileUri = (uri: string): string =>
  isSkillFileUri(uri) ? uri : `${uri.replace(/\/$/, '')}/${SKILL_FILE_NAME}`;

/** The skill's directory, also for a URI that names the `SKILL.md` in it. */
export const skillDirectoryUri = (uri: string): string =>
  isSkillFileUri(uri) ? uri.slice(0, -SKILL_FILE_NAME.length - 1) : uri;

function isPlainSegment(segment: string): boolean {
  try {
    const name = decodeURIComponent(segment);
    return !['', '.', '..'].includes(name) && !/[\u0000-\u001f\u007f/\\]/.test(name);
  } catch {
    return false;
  }
}
