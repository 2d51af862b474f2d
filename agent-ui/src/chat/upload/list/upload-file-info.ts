/*
 * Derives from a record what an item needs to choose its icon, its source and whether it opens a
 * preview.
 */
import { isConvertibleImageFile } from '@agent-ui/chat/media/conversion/displayable-image';
import {
  fileMimeType,
  isDisplayableSrc,
  type MediaTagType,
  mediaKindOfMime,
  responseField,
  UNPREVIEWABLE_VIDEO_TYPES,
} from '@agent-ui/chat/media/file-types';
import type { UploadFileRecord } from '../upload-types';

export function uploadFileInfo(record: UploadFileRecord) {
  const mimeType = fileMimeType(record);
  const mediaKind = mediaKindOfMime(mimeType);
  const tagType: MediaTagType = mediaKind ?? (mimeType.includes('pdf') ? 'pdf' : 'file');
  // The record's own url wins over the one in the upload response.
  const address = record.url || String(responseField(record, 'Url') ?? '');
  const isDone = record.status === 'done';
  // Until it is converted, a HEIC or TIFF file would show as a broken image.
  const awaitsConversion = !isDone && !!record.originFile && isConvertibleImageFile(record.originFile);
  // An empty string means that there is nothing to show yet, and canPreview relies on that.
  const displaySrc = isDisplayableSrc(address) && !awaitsConversion ? address : '';
  const previewUnsupported = UNPREVIEWABLE_VIDEO_TYPES.includes(mimeType);
  // Files that fell back to the "pdf" or "file" tag have no media kind, so they get no preview.
  const canPreview = isDone && displaySrc !== '' && !previewUnsupported && mediaKind !== undefined;
  return { mimeType, tagType, displaySrc, previewUnsupported, canPreview };
}
