/*
 * Decides whether a file satisfies an `accept` setting, given as a comma-separated string, a list,
 * or an object around either. The setting is reduced to lower-case patterns, and one match is
 * enough.
 */
import { extensionLabel, mimeTypeFromUrl } from './file-types';

type AcceptType = string | string[];
export type Accept = AcceptType | { type?: AcceptType; strict?: boolean };

const JPEG_EXTENSIONS = ['.jpg', '.jpeg'];

export function acceptType(accept: Accept | undefined): AcceptType | undefined {
  return typeof accept === 'object' && !Array.isArray(accept) ? accept.type : accept;
}

export function matchesAccept(file: Pick<File, 'name' | 'type'>, accept: Accept | undefined): boolean {
  const type = acceptType(accept);
  // Just an explicit `strict: false` waives the check; leaving `strict` out keeps it.
  const isLenient = typeof accept === 'object' && 'strict' in accept && accept.strict === false;
  if (isLenient || !type) return true;

  const patterns = Array.isArray(type) ? type : type.split(',').map((pattern) => pattern.trim());
  // Windows and Linux often report no type for a HEIC photo.
  const mimeType = file.type.toLowerCase() || (mimeTypeFromUrl(file.name) ?? '');
  const extension = extensionLabel(file.name).toLowerCase();
  return patterns.some(
    (pattern) => pattern !== '' && matchesPattern(pattern.toLowerCase(), mimeType, extension),
  );
}

function matchesPattern(pattern: string, mimeType: string, extension: string): boolean {
  const major = mimeType.split('/')[0];
  // The second form lets the pattern `image/jpg` match `a.jpg`, whose reported type is
  // `image/jpeg`.
  if ([mimeType, `${major}/${extension}`, '*', '*/*'].includes(pattern)) return true;
  if (pattern.includes('/*')) return pattern.split('/')[0] === major;
  // Either spelling admits both, so `.jpeg` accepts `a.JPG`.
  if (JPEG_EXTENSIONS.includes(pattern)) return JPEG_EXTENSIONS.includes(`.${extension}`);
  return pattern === `.${extension}`;
}
