import type { ZipEntryInfo } from './central-directory';
import { type Bytes, invalidZip, METHODS, overLimit, ZipPreflightError } from './zip-format';

// Deflate expands at most about a thousandfold, so a slice bounds what one step can produce.
const SLICE_BYTES = 16_384;

/**
 * Returns an entry's data, which has exactly the declared size. Limits that a caller has checked against
 * the declared sizes therefore also hold for the bytes that really come out.
 */
export async function extractEntry(archive: Bytes, entry: ZipEntryInfo): Promise<Bytes> {
  const raw = archive.subarray(entry.dataOffset, entry.dataEnd);
  if (entry.compressionMethod !== METHODS.stored) return inflateBounded(raw, entry.uncompressedSize);
  if (raw.length !== entry.uncompressedSize) throw invalidZip('Stored ZIP entry size mismatch');
  return raw;
}

/** Inflates a raw deflate stream, and stops at the first chunk that goes beyond `expectedSize`. */
async function inflateBounded(compressed: Bytes, expectedSize: number): Promise<Bytes> {
  const output = new Uint8Array(expectedSize);
  let length = 0;
  const collect = new WritableStream<Uint8Array>({
    write(chunk) {
      if (length + chunk.length > expectedSize)
        throw overLimit('Actual decompressed ZIP entry exceeded budget');
      output.set(chunk, length);
      length += chunk.length;
    },
  });
  try {
    await inSlices(compressed).pipeThrough(new DecompressionStream('deflate-raw')).pipeTo(collect);
  } catch (error) {
    if (error instanceof ZipPreflightError) throw error;
    throw invalidZip((error instanceof Error && error.message) || 'Corrupt or truncated deflate stream');
  }
  if (length !== expectedSize) throw invalidZip('Actual decompressed ZIP entry size does not match header');
  return output;
}

function inSlices(bytes: Bytes): ReadableStream<BufferSource> {
  let offset = 0;
  return new ReadableStream({
    pull(controller) {
      if (offset >= bytes.length) return controller.close();
      controller.enqueue(bytes.subarray(offset, offset + SLICE_BYTES));
      offset += SLICE_BYTES;
    },
  });
}
