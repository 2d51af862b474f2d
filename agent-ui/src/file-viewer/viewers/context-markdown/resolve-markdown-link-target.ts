import {
  canonicalHalvetUri,
  decodeUriSegment,
  isHalvetUri,
  parentHalvetUri,
  ROOT_URI,
} from '@ui-base/resource-uri/halvet-uri';

/** Whether a destination is a path relative to its document: no anchor, no absolute path, no scheme. */
const isRelativeDestination = (destination: string): boolean =>
  destination !== '' && !/^([#/]|[a-z][a-z\d+.-]*:)/i.test(destination);

/** Returns the `halvet://` URI that a link in the document at `markdownPath` leads to, if it leads to one. */
export function resolveMarkdownLinkTarget(target: string, markdownPath?: string): string | undefined {
  const link = target.trim();
  const decoded = decodeUriSegment(link);
  if (isHalvetUri(decoded)) return canonicalHalvetUri(decoded);
  if (!markdownPath || !isRelativeDestination(link)) return undefined;

  const path = decodeUriSegment(link.replace(/[?#].*/s, '')).trim();
  if (!path) return undefined;
  const base = parentHalvetUri(markdownPath) ?? ROOT_URI;
  const names = base.slice(ROOT_URI.length).split('/').filter(Boolean);
  for (const name of path.split('/')) {
    // The first name is the URI's host, which two dots never leave.
    if (name === '..' && names.length > 1) names.pop();
    else if (name !== '..' && name !== '.') names.push(name);
  }
  return canonicalHalvetUri(ROOT_URI + names.join('/'));
}
