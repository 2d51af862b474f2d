/*
 * Decides whether a ZIP blob is whole by working backwards from its end. An end record found in
 * the tail states where the central directory lies, or leads to a ZIP64 record that does. The
 * stated numbers are first checked for plausibility, then the directory's headers are walked one
 * by one. A candidate that fails any step is dropped and the scan goes on towards the front.
 */
import { hasZipMagic } from './pack-file';

interface CentralDirectory {
  count: number;
  size: number;
  start: number;
  /** The offset of the record that follows the directory. */
  end: number;
}

const SIGNATURE = {
  centralHeader: 0x02014b50,
  endRecord: 0x06054b50,
  zip64Record: 0x06064b50,
  zip64Locator: 0x07064b50,
};
const LENGTH = { localHeader: 30, centralHeader: 46, endRecord: 22, zip64Record: 56, zip64Locator: 20 };
const MAX_16 = 0xffff;
const MAX_32 = 0xffffffff;
const SLICE_BYTES = 65_536;

/** Whether a ZIP archive has entries and was not cut off. Reads only its tail and its central directory. */
export async function isCompleteZip(blob: Blob): Promise<boolean> {
  const smallest = LENGTH.localHeader + LENGTH.centralHeader + LENGTH.endRecord;
  if (blob.size < smallest || !(await hasZipMagic(blob))) return false;
  // A comment's length is a 16-bit number, so the end record starts at most 22 + 65535 bytes
  // before the end.
  const tailStart = Math.max(0, blob.size - LENGTH.endRecord - MAX_16);
  const tail = await read(blob, tailStart, blob.size);
  // The archive's comment can itself look like an end record, so try every candidate.
  for (let at = tail.byteLength - LENGTH.endRecord; at >= 0; at--) {
    if (!isEndRecord(tail, at)) continue;
    const directory = await locateDirectory(blob, {
      count: tail.getUint16(at + 10, true),
      size: tail.getUint32(at + 12, true),
      start: tail.getUint32(at + 16, true),
      end: tailStart + at,
    });
    if (directory && fits(directory) && (await hasAllEntries(blob, directory))) return true;
  }
  return false;
}

const read = async (blob: Blob, start: number, end: number) =>
  new DataView(await blob.slice(start, end).arrayBuffer());

/**
 * The comment must reach exactly to the last byte. With the comment "hi", at + 22 + 2 has to equal
 * the tail's length, so a cut or an appended byte fails.
 */
const isEndRecord = (tail: DataView, at: number) =>
  tail.getUint32(at, true) === SIGNATURE.endRecord &&
  tail.getUint16(at + 10, true) > 0 &&
  at + LENGTH.endRecord + tail.getUint16(at + 20, true) === tail.byteLength;

async function locateDirectory(blob: Blob, stated: CentralDirectory): Promise<CentralDirectory | undefined> {
  // A size or start of all ones is only a mark that the real value is in the ZIP64 record, so
  // there is no falling back to the stated numbers.
  if (stated.size === MAX_32 || stated.start === MAX_32) return readZip64Directory(blob, stated.end);
  // An ordinary archive may have exactly 65535 entries.
  if (stated.count === MAX_16) return (await readZip64Directory(blob, stated.end)) ?? stated;
  return stated;
}

async function readZip64Directory(blob: Blob, endRecordAt: number): Promise<CentralDirectory | undefined> {
  const locatorAt = endRecordAt - LENGTH.zip64Locator;
  if (locatorAt < 0) return undefined;
  const locator = await read(blob, locatorAt, endRecordAt);
  const end = Number(locator.getBigUint64(8, true));
  // The record must end at or before the locator. This also ensures that the next read gets its
  // full 56 bytes, as reading past the end of a shorter view would throw.
  if (locator.getUint32(0, true) !== SIGNATURE.zip64Locator || end + LENGTH.zip64Record > locatorAt)
    return undefined;
  const record = await read(blob, end, end + LENGTH.zip64Record);
  if (record.getUint32(0, true) !== SIGNATURE.zip64Record) return undefined;
  const field = (offset: number) => Number(record.getBigUint64(offset, true));
  return { count: field(32), size: field(40), start: field(48), end };
}

/**
 * Two entries need a size of at least 92 bytes, for example.
 */
const fits = ({ count, size, start, end }: CentralDirectory) =>
  start >= LENGTH.localHeader && count > 0 && size >= count * LENGTH.centralHeader && start + size <= end;

async function hasAllEntries(blob: Blob, { count, size, start }: CentralDirectory): Promise<boolean> {
  const end = start + size;
  let position = start;
  let sliceStart = start;
  let slice = new DataView(new ArrayBuffer(0));
  for (let entry = 0; entry < count; entry++) {
    if (position + LENGTH.centralHeader > end) return false;
    // The empty first slice forces a read at once. Each new slice starts at a header, so no header
    // is read in halves.
    if (position + LENGTH.centralHeader > sliceStart + slice.byteLength) {
      sliceStart = position;
      slice = await read(blob, position, Math.min(end, position + SLICE_BYTES));
    }
    const at = position - sliceStart;
    if (slice.getUint32(at, true) !== SIGNATURE.centralHeader) return false;
    const nameExtraAndComment =
      slice.getUint16(at + 28, true) + slice.getUint16(at + 30, true) + slice.getUint16(at + 32, true);
    position += LENGTH.centralHeader + nameExtraAndComment;
  }
  // Bytes left over mean that the count is too small, and a position beyond the end means that the
  // last header's lengths overrun the directory.
  return position === end;
}
