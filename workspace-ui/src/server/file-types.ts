const OFFICE = 'application/vnd.openxmlformats-officedocument';
const UNKNOWN_TYPE = 'application/octet-stream';
const SVG_TYPE = 'image/svg+xml';

/** The files that are downloaded for their preview. All others are read as text. */
const NON_TEXT_TYPES = new Map(
  Object.entries({
    png: 'image/png',
    apng: 'image/apng',
    jpg: 'image/jpeg',
    jpeg: 'image/jpeg',
    gif: 'image/gif',
    webp: 'image/webp',
    avif: 'image/avif',
    bmp: 'image/bmp',
    ico: 'image/x-icon',
    svg: SVG_TYPE,
    pdf: 'application/pdf',
    doc: 'application/msword',
    docx: `${OFFICE}.wordprocessingml.document`,
    ppt: 'application/vnd.ms-powerpoint',
    pptx: `${OFFICE}.presentationml.presentation`,
    xls: 'application/vnd.ms-excel',
    xlsx: `${OFFICE}.spreadsheetml.sheet`,
    mp4: 'video/mp4',
    webm: 'video/webm',
    mov: 'video/quicktime',
    mp3: 'audio/mpeg',
    wav: 'audio/wav',
    ogg: 'audio/ogg',
    m4a: 'audio/mp4',
    zip: 'application/zip',
    gz: 'application/gzip',
    tar: 'application/x-tar',
    kxpack: UNKNOWN_TYPE,
  }),
);

const SVG_HEAD = /^\s*(?:<\?xml[^>]*\?>\s*)?(?:<!--(?:(?!-->).)*-->\s*)*<svg[\s/>]/is;

const extensionOf = (name: string) => /\.([^.]*)$/.exec(name)?.[1]?.toLowerCase() ?? '';

export const mimeTypeForName = (name: string): string =>
  NON_TEXT_TYPES.get(extensionOf(name)) ?? UNKNOWN_TYPE;

export const isNonTextFileName = (name: string): boolean => NON_TEXT_TYPES.has(extensionOf(name));

export const isImageName = (name: string): boolean => mimeTypeForName(name).startsWith('image/');

export const isVideoName = (name: string): boolean => mimeTypeForName(name).startsWith('video/');

/** Returns the file with its true type. The server stores some converted pictures as SVG under their old name. */
export async function sniffImageType(file: Blob, expected: string): Promise<Blob> {
  const type = expected.startsWith('image/') ? await imageTypeOf(file, expected) : expected;
  return file.type === type ? file : file.slice(0, file.size, type);
}

async function imageTypeOf(file: Blob, expected: string): Promise<string> {
  const declared = file.type.replace(/;.*/, '').trim();
  if (declared.startsWith('image/')) return declared;
  if (expected === SVG_TYPE) return expected;
  return SVG_HEAD.test(await file.slice(0, 1024).text()) ? SVG_TYPE : expected;
}
