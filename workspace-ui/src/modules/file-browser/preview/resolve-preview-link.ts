import { displayUriPath } from '@ui-base/resource-uri/display-uri';
import { decodeUriSegment, ROOT_URI } from '@ui-base/resource-uri/halvet-uri';

export interface PreviewLink {
  uri: string;
  anchor?: string;
}

/** Returns where a link in a file or in a directory's summary leads. A blank link leads nowhere. */
export function resolvePreviewLink(
  link: string,
  baseUri: string,
  baseIsFile: boolean,
): PreviewLink | undefined {
  const text = link.trim();
  if (!text) return undefined;
  const path = text.replace(/[?#].*$/s, '');
  const anchor = /#(.*)$/s.exec(text)?.[1]?.trim() || undefined;
  if (!path) return { uri: baseUri, anchor };

  const isAbsolute = path.toLowerCase().startsWith(ROOT_URI);
  const [namespace = '', ...below] = (isAbsolute ? path : baseUri).slice(ROOT_URI.length).split('/');
  const start = isAbsolute || path.startsWith('/') ? [] : below.slice(0, baseIsFile ? -1 : undefined);
  const steps = isAbsolute ? below.map(displayUriPath) : path.split('/').map(decodeKeepingSlashes);
  const segments: string[] = [];
  for (const step of [...start, ...steps]) {
    if (step === '..') segments.pop();
    else if (step !== '' && step !== '.') segments.push(step);
  }
  return { uri: ROOT_URI + [namespace, ...segments].filter(Boolean).join('/'), anchor };
}

/** A decoded slash would split the name in two. */
const decodeKeepingSlashes = (segment: string) =>
  segment
    .split(/(%2f)/i)
    .map((piece, index) => (index % 2 ? piece : decodeUriSegment(piece)))
    .join('');
