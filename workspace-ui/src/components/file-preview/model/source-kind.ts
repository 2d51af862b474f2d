import type { PreviewSource } from './preview-source';

export type MediaKind = 'image' | 'video';

const IMAGE_EXTENSIONS = ['png', 'jpg', 'jpeg', 'gif', 'webp', 'avif', 'bmp', 'ico', 'svg'];
const VIDEO_EXTENSIONS = ['mp4', 'webm', 'mov'];
const DOCUMENT_TYPE = /^(docx?|pptx?|xlsx?|odt)$|pdf|officedocument|msword|opendocument|epub/;

/** Images and videos are shown by the panel itself instead of a viewer. */
export function detectMediaKind(source: PreviewSource): MediaKind | undefined {
  const [category] = declaredType(source).split('/');
  if (category === 'image' || category === 'video') return category;
  const extension = source.fileType?.toLowerCase() || extensionOf(source);
  if (IMAGE_EXTENSIONS.includes(extension)) return 'image';
  return VIDEO_EXTENSIONS.includes(extension) ? 'video' : undefined;
}

/** Classifies a source for monitoring. */
export function contentKind(source: PreviewSource): MediaKind | 'document' | 'text' | 'other' {
  const mediaKind = detectMediaKind(source);
  if (mediaKind) return mediaKind;
  const type = declaredType(source) || extensionOf(source);
  if (DOCUMENT_TYPE.test(type)) return 'document';
  return source.content !== undefined || type.startsWith('text/') ? 'text' : 'other';
}

/** A file that is too large to be read has no content either. */
export const isEmptySource = ({ content, size }: PreviewSource): boolean => content === '' && !size;

export const hasContent = (source: PreviewSource): boolean =>
  !isEmptySource(source) && Boolean(source.content || source.file || source.url);

/** Whether a viewer has to prepare the source before there is anything to see. */
export const needsViewer = (source: PreviewSource): boolean =>
  !isEmptySource(source) && !detectMediaKind(source);

const declaredType = ({ fileType, file }: PreviewSource) => (fileType || file?.type || '').toLowerCase();

const extensionOf = ({ fileName }: PreviewSource) =>
  fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();
