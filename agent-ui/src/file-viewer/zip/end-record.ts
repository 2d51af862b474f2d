import { invalidZip, LENGTHS, recordAt, SIGNATURES, unsupportedZip } from './zip-format';

export interface ZipEndRecord {
  offset: number;
  entryCount: number;
  centralDirectorySize: number;
  centralDirectoryOffset: number;
}

export interface ZipReadOptions {
  /** Some programs pad the documents that they write, and Office opens those. */
  allowTrailingBytes?: boolean;
}

export const ZIP64_SIZE = 0xffffffff;
const ZIP64_COUNT = 0xffff;
const MAX_COMMENT_LENGTH = 0xffff;

export function findEndOfCentralDirectory(bytes: Uint8Array, options: ZipReadOptions = {}): ZipEndRecord {
  if (bytes.length < LENGTHS.endRecord) throw invalidZip('ZIP file is too small');
  const offset = scanForEndRecord(bytes, options);
  const { u16, u32 } = recordAt(bytes, offset);
  const entryCount = u16(10);
  const centralDirectorySize = u32(12);
  const centralDirectoryOffset = u32(16);

  if (u16(4) !== 0 || u16(6) !== 0 || u16(8) !== entryCount) {
    throw unsupportedZip('Multi-disk ZIP archives are not supported');
  }
  if (
    entryCount === ZIP64_COUNT ||
    centralDirectorySize === ZIP64_SIZE ||
    centralDirectoryOffset === ZIP64_SIZE ||
    (offset >= 20 && u32(-20) === SIGNATURES.zip64Locator)
  ) {
    throw unsupportedZip('ZIP64 archives are not supported');
  }
  if (centralDirectoryOffset + centralDirectorySize > offset) {
    throw invalidZip('Invalid central directory bounds');
  }
  return { offset, entryCount, centralDirectorySize, centralDirectoryOffset };
}

function scanForEndRecord(bytes: Uint8Array, { allowTrailingBytes }: ZipReadOptions): number {
  const { u16, u32 } = recordAt(bytes, 0);
  const last = bytes.length - LENGTHS.endRecord;
  for (let offset = last; offset >= Math.max(0, last - MAX_COMMENT_LENGTH); offset--) {
    if (u32(offset) !== SIGNATURES.endRecord) continue;
    const trailing = last - offset - u16(offset + 20);
    if (trailing === 0 || (allowTrailingBytes && trailing > 0)) return offset;
  }
  throw invalidZip('End of central directory record not found');
}
