import type { HeicResponse } from './heic-worker';
import licenceUrl from './libheif-LICENSE.txt?url';

/**
 * The import makes the build ship libheif's licence in the same folder as the library.
 * @public
 */
export const LIBHEIF_LICENCE_URL = licenceUrl;

let previous: Promise<unknown> = Promise.resolve();

/** Converts one photo at a time, because a decoded photo takes tens of megabytes. */
export function heicToJpeg(file: Blob): Promise<Blob> {
  const conversion = previous.then(() => convertInWorker(file));
  previous = conversion.catch(() => {});
  return conversion;
}

async function convertInWorker(file: Blob): Promise<Blob> {
  const worker = new Worker(new URL('./heic-worker.ts', import.meta.url), { type: 'module' });
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<HeicResponse>) =>
        'jpeg' in data ? resolve(data.jpeg) : reject(new Error(data.error));
      worker.onerror = ({ message }) => reject(new Error(message));
      worker.postMessage(file);
    });
  } finally {
    // WebAssembly memory never shrinks, so the worker isn't kept.
    worker.terminate();
  }
}
