/*
 * Runs in a worker of its own: it takes one posted photo, decodes it with libheif, encodes the
 * pixels as a JPEG and posts back either the blob or an error text.
 */
import { encodeJpeg } from './jpeg';

export type HeicResponse = { jpeg: Blob } | { error: string };

self.onmessage = async ({ data }: MessageEvent<Blob>) => {
  let response: HeicResponse;
  try {
    response = { jpeg: await convert(data) };
  } catch (error) {
    // A rejected async handler wouldn't reach the page's `onerror`, so failures are posted as data
    // too; otherwise the caller would wait forever.
    response = { error: String(error) };
  }
  self.postMessage(response);
};

async function convert(file: Blob): Promise<Blob> {
  // libheif is under the LGPL. The dynamic import keeps it a separate file that users can replace.
  const { default: createLibheif } = await import('libheif-js/libheif-wasm/libheif-bundle.mjs');
  const { HeifDecoder } = await createLibheif();
  const [image] = new HeifDecoder().decode(new Uint8Array(await file.arrayBuffer()));
  if (!image) throw new Error('The file contains no image.');

  const target = new ImageData(image.get_width(), image.get_height());
  const pixels = await new Promise<ImageData | null>((resolve) => image.display(target, resolve));
  const jpeg = pixels && (await encodeJpeg(pixels));
  if (!jpeg) throw new Error('The image could not be decoded.');
  return jpeg;
}
