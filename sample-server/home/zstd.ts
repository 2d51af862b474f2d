const MAGIC = 0xfd2fb528;
const LARGEST_BLOCK = 128 * 1024;
// A single segment, whose size follows in four bytes.
const DESCRIPTOR = (2 << 6) | (1 << 5);

/** Builds a valid zstd file from uncompressed blocks, since Node.js 20 has no zstd support. */
export function zstd(text: string): Buffer {
  const content = Buffer.from(text);
  const head = Buffer.alloc(9);
  head.writeUInt32LE(MAGIC);
  head.writeUInt8(DESCRIPTOR, 4);
  head.writeUInt32LE(content.length, 5);
  const parts = [head];
  for (let at = 0; at < content.length; at += LARGEST_BLOCK) {
    const block = content.subarray(at, at + LARGEST_BLOCK);
    const isLast = at + LARGEST_BLOCK >= content.length;
    const blockHead = Buffer.alloc(3);
    blockHead.writeUIntLE((block.length << 3) | Number(isLast), 0, 3);
    parts.push(blockHead, block);
  }
  return Buffer.concat(parts);
}
