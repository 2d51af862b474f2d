const JPEG_QUALITY = 0.8;

/** Encodes pixels as a JPEG. Returns nothing when the browser has no 2D canvas to offer. */
export async function encodeJpeg(pixels: ImageData): Promise<Blob | undefined> {
  const canvas = new OffscreenCanvas(pixels.width, pixels.height);
  const context = canvas.getContext('2d');
  if (!context) return undefined;
  context.putImageData(pixels, 0, 0);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: JPEG_QUALITY });
}
