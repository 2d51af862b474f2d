/**
 * Derives what a file is from whatever is known about it, without reading its bytes. One table of
 * MIME types feeds two lookups, from type to label and from extension to type. The kind flags and
 * the label both start from one MIME type, for which a stated type beats a guess from the address
 * or the name.
 */
export type MediaKind = 'image' | 'video' | 'audio';
export type MediaTagType = MediaKind | 'pdf' | 'file';

/** The fields of an attachment from which its type is derived. */
export interface TypedFile {
  type?: string;
  name?: string;
  url?: string;
  response?: unknown;
  originFile?: File;
}

const OFFICE = 'application/vnd.openxmlformats-officedocument';

/** Each row holds a MIME type, its label and its extensions. */
const FILE_TYPES: [mimeType: string, label: string, ...extensions: string[]][] = [
  ['image/jpeg', 'JPG', 'jpg', 'jpeg'],
  ['image/jpg', 'JPG'],
  ['image/png', 'PNG', 'png'],
  ['image/gif', 'GIF', 'gif'],
  ['image/webp', 'WEBP', 'webp'],
  ['image/bmp', 'BMP', 'bmp'],
  ['image/avif', 'AVIF', 'avif'],
  ['image/svg+xml', 'SVG'],
  ['image/heic', 'HEIC', 'heic'],
  ['image/heif', 'HEIF', 'heif'],
  ['image/tiff', 'TIFF', 'tif', 'tiff'],
  ['video/mp4', 'MP4', 'mp4'],
  ['video/webm', 'WEBM', 'webm'],
  ['video/quicktime', 'MOV', 'mov'],
  ['video/x-m4v', 'M4V', 'm4v'],
  ['video/avi', 'AVI', 'avi'],
  ['video/x-msvideo', 'AVI'],
  ['video/x-matroska', 'MKV', 'mkv'],
  ['video/mpeg', 'MPEG', 'mpg', 'mpeg'],
  ['audio/mp3', 'MP3', 'mp3'],
  ['audio/mpeg', 'MP3'],
  ['audio/wav', 'WAV', 'wav'],
  ['audio/x-wav', 'WAV'],
  ['audio/ogg', 'OGG', 'ogg'],
  ['audio/opus', 'OPUS', 'opus'],
  ['audio/flac', 'FLAC', 'flac'],
  ['audio/aac', 'AAC', 'aac'],
  ['audio/mp4', 'M4A', 'm4a'],
  ['audio/pcm', 'PCM', 'pcm'],
  ['application/pdf', 'PDF', 'pdf'],
  ['application/msword', 'DOC', 'doc'],
  [`${OFFICE}.wordprocessingml.document`, 'DOCX', 'docx'],
  ['application/vnd.ms-excel', 'XLS', 'xls'],
  [`${OFFICE}.spreadsheetml.sheet`, 'XLSX', 'xlsx'],
  ['application/vnd.ms-powerpoint', 'PPT', 'ppt'],
  [`${OFFICE}.presentationml.presentation`, 'PPTX', 'pptx'],
  ['application/zip', 'ZIP', 'zip'],
  ['application/x-zip-compressed', 'ZIP'],
  ['application/x-rar-compressed', 'RAR', 'rar'],
  ['application/x-7z-compressed', '7Z', '7z'],
  ['application/json', 'JSON', 'json'],
  ['text/plain', 'TXT', 'txt'],
  ['text/csv', 'CSV', 'csv'],
  ['text/html', 'HTML', 'html'],
  ['text/markdown', 'MD', 'md'],
];

const MIME_TYPE_LABELS = new Map(FILE_TYPES.map(([mimeType, label]) => [mimeType, label]));
/**
 * Where rows share a label, just one of them lists the extension, so that each extension leads to
 * one type; for a repeated extension the later row would win. Rows such as `image/jpg` and
 * `video/x-msvideo` are there for their labels alone.
 */
const MIME_TYPES = new Map(
  FILE_TYPES.flatMap(([mimeType, , ...extensions]) =>
    extensions.map((extension) => [extension, mimeType] as const),
  ),
);

export const UNPREVIEWABLE_VIDEO_TYPES = ['video/avi', 'video/x-msvideo'];

export function mimeTypeFromUrl(url = ''): string | undefined {
  // The query and hash are cut first, so `a.JPG?x=1.png#y` gives `jpg`. Without a dot,
  // `lastIndexOf` returns -1 and the whole path is looked up, so a bare `png` finds its type as
  // well.
  const path = url.replace(/[?#].*/s, '').toLowerCase();
  return MIME_TYPES.get(path.slice(path.lastIndexOf('.') + 1));
}

export function mediaKindOfMime(mimeType = ''): MediaKind | undefined {
  const major = mimeType.trim().toLowerCase().split('/')[0];
  return major === 'image' || major === 'video' || major === 'audio' ? major : undefined;
}

/** Returns a field of an upload response, which may be any value. */
export function responseField({ response }: TypedFile, name: string): unknown {
  return typeof response === 'object' && response ? Reflect.get(response, name) : undefined;
}

export function fileMimeType(file: TypedFile): string {
  const url = file.url || String(responseField(file, 'url') ?? '');
  // `||` is used rather than `??` because browsers report an empty type for files they don't know,
  // and that has to fall through to the guesses.
  return file.type || mimeTypeFromUrl(url) || mimeTypeFromUrl(file.name || file.originFile?.name) || '';
}

export function fileKindFlags(file: TypedFile) {
  const mimeType = fileMimeType(file);
  const isImage = mimeType.includes('image');
  const isVideo = mimeType.includes('video');
  const isAudio = mimeType.includes('audio');
  return {
    isImage,
    isVideo,
    isAudio,
    isPdf: mimeType.includes('pdf'),
    isMedia: isImage || isVideo || isAudio,
  };
}

export function fileTypeLabel(file: TypedFile): string {
  const mimeType = fileMimeType(file).trim().toLowerCase();
  // Drops an `x-` prefix and any parameters, so `application/x-tar` gives `tar`. The table needs
  // an exact match: `text/plain; charset=utf-8` without a file name is labelled PLAIN, not TXT.
  const subtype = /\/(?:x-)?([^;]*)/.exec(mimeType)?.[1] ?? '';
  return (
    MIME_TYPE_LABELS.get(mimeType) ||
    extensionLabel(file.name || file.originFile?.name) ||
    subtype.toUpperCase()
  );
}

export function extensionLabel(name = ''): string {
  // Takes what follows the last dot, so `a.tar.gz` gives GZ, and a name without a dot gives an
  // empty string.
  return /\.([^.]+)$/.exec(name)?.[1]?.toUpperCase() ?? '';
}

export const isDisplayableSrc = (src = ''): boolean => /^(https?|data|blob):/.test(src);
