const CONVERTIBLE_IMAGE_EXTENSIONS = ['.heic', '.heif', '.tif', '.tiff', '.exif'];
const ID_CHARACTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';

const isHeic = ({ name, type }: File) => /(^|\.)hei[cf]$/i.test(name) || /hei[cf]/i.test(type);
const isTiff = ({ name, type }: File) => /(^|\.)(tiff?|exif)$/i.test(name) || /tiff|image\/exif/i.test(type);

/** Whether the file is an image that the browser can only show after a conversion. */
export const isConvertibleImageFile = (file: File): boolean => isHeic(file) || isTiff(file);

export function needsImageConversion(url: string): boolean {
  const path = URL.canParse(url) ? new URL(url).pathname.toLowerCase() : '';
  return CONVERTIBLE_IMAGE_EXTENSIONS.some((extension) => path.endsWith(extension));
}

/** Returns an object URL of the file, or of its JPEG conversion. The caller releases it. */
export async function toDisplayableImageUrl(file: File): Promise<string> {
  const jpeg = await convertToJpeg(file);
  return URL.createObjectURL(
    jpeg ? new File([jpeg], `experience_${randomId(10)}.jpg`, { type: 'image/jpeg' }) : file,
  );
}

/** Returns `url` itself, unless it had to be downloaded and converted. */
export async function toDisplaySrc(url: string): Promise<string> {
  if (!needsImageConversion(url)) return url;
  try {
    const response = await fetch(url);
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    const blob = await response.blob();
    const name = new URL(url).pathname.split('/').at(-1) || 'image';
    return await toDisplayableImageUrl(new File([blob], name, { type: blob.type }));
  } catch (error) {
    // The query is left out of the log, because it may hold a signature.
    console.error('covertNotPreviewableUrl error', url.split('?')[0], error);
    return url;
  }
}

export function revokeBlobUrl(url: string): void {
  try {
    if (url.startsWith('blob:')) URL.revokeObjectURL(url);
  } catch (error) {
    console.error('revokeObjectURL failed:', error);
  }
}

async function convertToJpeg(file: File): Promise<Blob | undefined> {
  try {
    if (isHeic(file)) return await (await import('./heic-to-jpeg')).heicToJpeg(file);
    if (isTiff(file)) return await (await import('./tiff-to-jpeg')).tiffToJpeg(file);
  } catch (error) {
    console.error(isHeic(file) ? 'HEIC/HEIF 转换失败:' : 'TIFF 转换失败:', error);
  }
  return undefined;
}

function randomId(length: number): string {
  return Array.from({ length }, () => ID_CHARACTERS[Math.floor(Math.random() * ID_CHARACTERS.length)]).join(
    '',
  );
}
