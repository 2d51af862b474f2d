import { decodeUriSegment } from '@ui-base/resource-uri/halvet-uri';

export interface PathSegment {
  /** The first segment's label includes the scheme or the leading slash. */
  label: string;
  uri: string;
}

/** Splits a URI or a path into its parent directories and its last name. */
export function splitPath(path: string, fileName: string): { segments: PathSegment[]; title: string } {
  const trimmed = path.trim();
  const scheme = /^.*?:\/\//.exec(trimmed)?.[0] ?? '';
  const rest = trimmed.slice(scheme.length);
  const pieces = rest.split('/').filter(Boolean);
  const decode = (piece: string) => (scheme ? decodeUriSegment(piece) : piece);

  const name = pieces.pop();
  if (name === undefined) return { segments: [], title: scheme || fileName };
  if (pieces.length === 0) return { segments: [], title: scheme + decode(name) };

  const root = scheme || (rest.startsWith('/') ? '/' : '');
  const segments = pieces.map((piece, index) => ({
    label: (index === 0 ? root : '') + decode(piece),
    uri: root + pieces.slice(0, index + 1).join('/'),
  }));
  return { segments, title: decode(name) };
}
