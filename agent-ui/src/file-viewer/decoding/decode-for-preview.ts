import type { PreviewAdmission } from '../admission/preview-admission';
import type { ContentResource } from '../readers/content-resource';
import { decodeBytes, sanitizePreviewText } from './decode-bytes';
import { detectEncoding } from './detect-encoding';

/** Reads a file as display text, within the limits of a partial admission. */
export async function decodeForPreview(
  content: ContentResource,
  admission?: PreviewAdmission,
): Promise<string> {
  if (content.source.kind === 'text' && admission?.mode !== 'partial')
    return sanitizePreviewText(content.source.text.replace(/^\uFEFF/, ''));
  const limit = (admission?.mode === 'partial' && admission.limit) || {};
  const { bytes, truncated } = await readBytes(content, limit.bytes);
  let text = sanitizePreviewText(decodeBytes(bytes, detectEncoding(bytes, truncated), truncated));

  if (truncated && limit.records !== undefined) text = text.slice(0, Math.max(0, text.lastIndexOf('\n')));
  const maxLines = limit.lines ?? limit.records;
  return maxLines === undefined ? text : text.split('\n', maxLines).join('\n');
}

async function readBytes(content: ContentResource, maxBytes: number | undefined) {
  if (maxBytes === undefined)
    return { bytes: new Uint8Array(await content.getArrayBuffer()), truncated: false };
  const bytes = await content.getHeadBytes(maxBytes);
  const { fileSize = Infinity } = await content.getMeta();
  return { bytes, truncated: bytes.length >= maxBytes && fileSize > bytes.length };
}
