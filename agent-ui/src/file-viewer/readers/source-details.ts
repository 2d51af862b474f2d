import type { ViewerSource } from '../viewer-source';

const extensionMimeTypes = new Map(
  Object.entries({
    png: 'image/png',
    apng: 'image/apng',
    jpg: 'image/jpeg',
    jpeg: 'image/jpeg',
    gif: 'image/gif',
    webp: 'image/webp',
    avif: 'image/avif',
    svg: 'image/svg+xml',
    bmp: 'image/bmp',
    ico: 'image/x-icon',
    tiff: 'image/tiff',
    mp4: 'video/mp4',
    webm: 'video/webm',
    ogv: 'video/ogg',
    mp3: 'audio/mpeg',
    wav: 'audio/wav',
    ogg: 'audio/ogg',
    flac: 'audio/flac',
    pdf: 'application/pdf',
    json: 'application/json',
    jsonl: 'application/x-ndjson',
    xml: 'application/xml',
    html: 'text/html',
    htm: 'text/html',
    txt: 'text/plain',
    obj: 'text/plain',
    csv: 'text/csv',
    tsv: 'text/tab-separated-values',
    md: 'text/markdown',
    yaml: 'text/yaml',
    yml: 'text/yaml',
    docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
    xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
    glb: 'model/gltf-binary',
    zip: 'application/zip',
  }),
);

/** Hosts build sources from server data, so the declared types are checked once before anything is read. */
export function isValidSource(source: ViewerSource | undefined): source is ViewerSource {
  switch (source?.kind) {
    case 'url':
      return typeof source.url === 'string';
    case 'file':
      return source.file instanceof Blob;
    case 'bytes':
      return source.bytes instanceof ArrayBuffer || ArrayBuffer.isView(source.bytes);
    case 'text':
      return typeof source.text === 'string';
    default:
      return false;
  }
}

export function sourceFileName(source: ViewerSource): string | undefined {
  if (source.name) return source.name;
  if (source.kind === 'file') return source.file.name;
  return source.kind === 'url' ? lastPathSegment(source.url) : undefined;
}

/** The explicit file type if there is one, which need not be a MIME type. */
export function sourceMimeType(source: ViewerSource): string | undefined {
  return source.fileType || inferredMimeType(source);
}

/** The type for the source's blob. An explicit type such as `image` is skipped: an SVG would not load with it. */
export function sourceBlobType(source: ViewerSource): string {
  return source.fileType?.includes('/') ? source.fileType : (inferredMimeType(source) ?? '');
}

/** The lower-case text after the last dot of the last path segment; the whole segment if it has no dot. */
export function lastExtension(fileName: string): string {
  return fileName
    .split(/[/\\.]/)
    .at(-1)!
    .toLowerCase();
}

export function mimeEssence(mimeType: string): string {
  return mimeType.split(';')[0]!.trim().toLowerCase();
}

export const bytesOfSource = (source: Extract<ViewerSource, { kind: 'bytes' | 'text' }>) =>
  source.kind === 'text' ? new TextEncoder().encode(source.text) : asUint8Array(source.bytes);

function asUint8Array(bytes: ArrayBuffer | ArrayBufferView): Uint8Array<ArrayBuffer> {
  if (!ArrayBuffer.isView(bytes)) return new Uint8Array(bytes);
  return new Uint8Array(bytes.buffer as ArrayBuffer, bytes.byteOffset, bytes.byteLength);
}

function inferredMimeType(source: ViewerSource): string | undefined {
  if (source.kind === 'file' && source.file.type) return source.file.type;
  return extensionMimeTypes.get(lastExtension(sourceFileName(source) ?? ''));
}

function lastPathSegment(url: string): string | undefined {
  try {
    const segment = new URL(url).pathname.split('/').findLast(Boolean);
    return segment && decodeURIComponent(segment);
  } catch {
    return undefined;
  }
}
