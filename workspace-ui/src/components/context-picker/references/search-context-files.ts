import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { isMissingResourceError } from '@workspace-ui/client/kx-client-error';
import { type GlobResult, glob } from '@workspace-ui/server/search';

const SKILL_ROOTS = ['halvet://system', 'halvet://~/skills', 'halvet://agent/skills'];
const SKILL_ROOT_PREFIX = /^halvet:\/\/(?:system|(?:~|agent|user\/[^/]+)\/skills)(?=\/|$)/;

/** Turns typed text into a path fragment. Only the skill search tells an address from a name. */
export function directorySearchKeyword(
  text: string,
  keepScheme: boolean,
): { keyword: string; searchKey: string } {
  const path = text.trim().replace(/^halvet:\/\//i, '');
  const keyword = path.split('/').filter(Boolean).join('/');
  const isAddress = keepScheme && keyword !== '' && path !== text.trim();
  return { keyword, searchKey: isAddress ? ROOT_URI + keyword : keyword };
}

/** A glob for every path that contains the text, in any letter case. */
export function caseInsensitiveGlob(text: string): string {
  const pieces = [...text].map((character) => {
    const cases = [character.toLowerCase(), character.toUpperCase()];
    // A letter whose capital is two letters, such as ß, doesn't fit into a character set.
    if (cases[0] !== cases[1] && cases.every((form) => [...form].length === 1)) return `[${cases.join('')}]`;
    return /[*?[\]{}\\]/.test(character) ? `[${character}]` : character;
  });
  return `**/*${pieces.join('')}*`;
}

export function skillSearchRequests(text: string) {
  const requests = (uri: string, rest: string) =>
    skillPatterns(rest).map((pattern) => ({ uri, pattern, node_limit: 256 }));
  if (!text.startsWith(ROOT_URI)) return SKILL_ROOTS.flatMap((root) => requests(root, text));
  const root = SKILL_ROOT_PREFIX.exec(text)?.[0];
  return root ? requests(root, text.slice(root.length + 1)) : [];
}

/** Returns the server's matches for a search key: any path, or only the `SKILL.md` files of the skill roots. */
export async function searchContextFiles(
  client: KxClient,
  searchKey: string,
  searchSkills: boolean,
  options: RequestOptions,
): Promise<GlobResult> {
  if (!searchSkills) {
    const pattern = caseInsensitiveGlob(searchKey);
    return glob(client, { uri: ROOT_URI, pattern, node_limit: 100, extra_fields: [] }, options);
  }
  const lists = await Promise.all(
    skillSearchRequests(searchKey).map((body) => glob(client, body, options).catch(noMatchesIfMissing)),
  );
  return {
    matches: lists.flatMap(({ matches }) => matches),
    hasMore: lists.some(({ hasMore }) => hasMore),
  };
}

/** The last segment may be the start of a skill's name or of the file name `SKILL.md`. */
function skillPatterns(text: string): string[] {
  const segments = text.split('/');
  const last = segments.pop()!.toLowerCase();
  const skillIn = (directory: string) => `${caseInsensitiveGlob(directory)}/SKILL.md`;
  if (!'skill.md'.includes(last)) return [skillIn(text)];
  return segments.length ? [skillIn(text), skillIn(segments.join('/'))] : ['**/SKILL.md'];
}

function noMatchesIfMissing(error: unknown): GlobResult {
  if (isMissingResourceError(error)) return { matches: [], hasMore: false };
  throw error;
}
