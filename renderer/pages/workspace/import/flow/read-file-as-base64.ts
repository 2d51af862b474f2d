import { encodeBase64Bytes } from '@renderer/platform/ipc/base64-bytes';

// A multiple of three, so no slice but the last is padded. The bridge yields only inside texts above 1 MiB.
const SLICE_BYTES = 3 * 512 * 1024;

/**
 * Reads and encodes slice by slice; each read resolves in a task of its own, so the page stays responsive.
 * The slices are not joined, because building one string of a large file would block the page.
 */
export async function readFileAsBase64(file: Blob): Promise<string[]> {
  const slices: string[] = [];
  for (let start = 0; start < file.size; start += SLICE_BYTES) {
    const bytes = await file.slice(start, start + SLICE_BYTES).arrayBuffer();
    slices.push(encodeBase64Bytes(new Uint8Array(bytes)));
  }
  return slices;
}
