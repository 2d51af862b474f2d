/*
 * Builds one archive with two entries, derives variants by patching or adding bytes, and checks
 * the verdict of isCompleteZip on each.
 */
import { zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { isCompleteZip } from './is-complete-zip';

const zip = Buffer.from(zipSync({ 'a.txt': new Uint8Array(40), 'b.txt': new Uint8Array(40) }));
/**
 * The archive has no comment, so its end record is exactly the last 22 bytes.
 */
const endRecordAt = zip.length - 22;

function patched(change: (endRecord: Buffer) => void): Buffer {
  const copy = Buffer.from(zip);
  // The subarray shares memory with the copy, so the change reaches the returned buffer and leaves
  // zip intact.
  change(copy.subarray(endRecordAt));
  return copy;
}

const withComment = Buffer.concat([patched((end) => end.writeUInt16LE(2, 20)), Buffer.from('hi')]);
const withZip64Mark = patched((end) => end.writeUInt32LE(0xffffffff, 16));

/**
 * The 56-byte record starts where the end record stood, hence the locator's value endRecordAt; the
 * 20-byte locator must directly precede the moved end record.
 */
function asZip64(): Buffer {
  const records = Buffer.alloc(56 + 20);
  records.writeUInt32LE(0x06064b50, 0);
  records.writeUInt32LE(2, 32);
  records.writeUInt32LE(zip.readUInt32LE(endRecordAt + 12), 40);
  records.writeUInt32LE(zip.readUInt32LE(endRecordAt + 16), 48);
  records.writeUInt32LE(0x07064b50, 56);
  records.writeUInt32LE(endRecordAt, 64);
  return Buffer.concat([zip.subarray(0, endRecordAt), records, withZip64Mark.subarray(endRecordAt)]);
}

test.each([
  ['a plain archive', zip, true],
  ['an archive with a comment', withComment, true],
  ['a ZIP64 archive', asZip64(), true],
  ['bytes after the comment', Buffer.concat([withComment, Buffer.from('x')]), false],
  ['a cut archive', zip.subarray(0, -1), false],
  ['a ZIP64 mark without its record', withZip64Mark, false],
  ['a directory longer than its entries', patched((end) => end.writeUInt16LE(1, 10)), false],
])('%s', async (_, bytes, isComplete) => {
  expect(await isCompleteZip(new Blob([Uint8Array.from(bytes)]))).toBe(isComplete);
});
