/**
 * Maps file names to media types by extension, and derives from the same table whether a file
 * counts as text. The charset suffix does double duty: it is part of the header value and also the
 * mark by which `isText` recognises text types. Adding it to an entry, or removing it, can
 * therefore change both.
 */
const TEXT = '; charset=utf-8';

const CONTENT_TYPES: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  avif: 'image/avif',
  bmp: 'image/bmp',
  ico: 'image/x-icon',
  svg: 'image/svg+xml',
  pdf: 'application/pdf',
  doc: 'application/msword',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  ppt: 'application/vnd.ms-powerpoint',
  pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  xls: 'application/vnd.ms-excel',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  mp4: 'video/mp4',
  webm: 'video/webm',
  mov: 'video/quicktime',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  ogg: 'audio/ogg',
  m4a: 'audio/mp4',
  zip: 'application/zip',
  kxpack: 'application/zip',
  gz: 'application/gzip',
  tar: 'application/x-tar',
  json: 'application/json',
  jsonl: `application/jsonl${TEXT}`,
  html: `text/html${TEXT}`,
  css: `text/css${TEXT}`,
  csv: `text/csv${TEXT}`,
  md: `text/markdown${TEXT}`,
  diff: `text/x-diff${TEXT}`,
  patch: `text/x-diff${TEXT}`,
  yaml: `application/yaml${TEXT}`,
  yml: `application/yaml${TEXT}`,
  ...Object.fromEntries(
    ['txt', 'log', 'ts', 'tsx', 'js', 'mjs', 'py', 'go', 'rs', 'java', 'sh', 'ps1', 'sql', 'toml'].map(
      (extension) => [extension, `text/plain${TEXT}`],
    ),
  ),
};

export function contentTypeOf(name: string): string {
  return CONTENT_TYPES[extensionOf(name)] ?? 'application/octet-stream';
}

/** Whether a file is searchable text. */
export function isText(name: string): boolean {
  // JSON and SVG are text, but their entries carry no charset suffix, so they are named here.
  const type = contentTypeOf(name);
  return type.endsWith(TEXT) || type === 'application/json' || type === 'image/svg+xml';
}

function extensionOf(name: string): string {
  // Without a dot, `lastIndexOf` gives -1 and the slice starts at 0, so the whole name is the
  // extension: `Makefile` becomes `makefile`, which falls back to the binary type. `a.tar.GZ`
  // gives `gz`.
  return name.slice(name.lastIndexOf('.') + 1).toLowerCase();
}
