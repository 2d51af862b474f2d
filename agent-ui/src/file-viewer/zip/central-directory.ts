import { findEndOfCentralDirectory, ZIP64_SIZE, type ZipReadOptions } from './end-record';
import {
  FLAGS,
  invalidZip,
  LENGTHS,
  METHODS,
  recordAt,
  SIGNATURES,
  unsupportedZip,
  ZipPreflightError,
} from './zip-format';

interface CentralHeader {
  name: string;
  /** The name with forward slashes only, and none of them repeated. */
  normalizedName: string;
  generalPurposeBitFlag: number;
  compressionMethod: number;
  crc32: number;
  compressedSize: number;
  uncompressedSize: number;
  localHeaderOffset: number;
}

interface LocalRecord {
  encrypted: boolean;
  dataOffset: number;
  dataEnd: number;
  /** The end of the data, or of the data descriptor that follows it. */
  recordEnd: number;
}

export type ZipEntryInfo = CentralHeader & LocalRecord;

/** Lists the entries of an archive. Throws a `ZipPreflightError` if its records contradict each other. */
export function readCentralDirectory(bytes: Uint8Array, options?: ZipReadOptions): ZipEntryInfo[] {
  const directory = findEndOfCentralDirectory(bytes, options);
  const start = directory.centralDirectoryOffset;
  const end = start + directory.centralDirectorySize;
  const entries: ZipEntryInfo[] = [];
  for (let offset = start; offset < end; ) {
    const { header, next } = readCentralHeader(bytes, offset, end);
    entries.push({ ...header, ...checkLocalHeader(bytes, header, start) });
    offset = next;
  }
  if (entries.length !== directory.entryCount) throw invalidZip('Central directory entry count mismatch');
  checkOverlaps(entries);
  return entries;
}

function readCentralHeader(bytes: Uint8Array, offset: number, end: number) {
  if (offset + LENGTHS.centralHeader > end) throw invalidZip('Truncated central file header');
  const { u16, u32 } = recordAt(bytes, offset);
  if (u32(0) !== SIGNATURES.centralHeader) throw invalidZip('Invalid central file header signature');
  const nameStart = offset + LENGTHS.centralHeader;
  const next = nameStart + u16(28) + u16(30) + u16(32);
  if (next > end) throw invalidZip('Central file header length exceeds bounds');

  const name = decodeName(bytes.subarray(nameStart, nameStart + u16(28)), u16(8));
  const header: CentralHeader = {
    name,
    normalizedName: name.replace(/[\\/]+/g, '/'),
    generalPurposeBitFlag: u16(8),
    compressionMethod: u16(10),
    crc32: u32(16),
    compressedSize: u32(20),
    uncompressedSize: u32(24),
    localHeaderOffset: u32(42),
  };
  if ([header.compressedSize, header.uncompressedSize, header.localHeaderOffset].includes(ZIP64_SIZE)) {
    throw unsupportedZip('ZIP64 entry sizes are not supported');
  }
  const isEncrypted = header.generalPurposeBitFlag & FLAGS.encrypted;
  if (!isEncrypted && !Object.values(METHODS).includes(header.compressionMethod)) {
    throw unsupportedZip(`Unsupported ZIP compression method: ${header.compressionMethod}`);
  }
  if (leavesArchive(header.normalizedName)) {
    throw new ZipPreflightError('unsafe-entry', `Unsafe ZIP entry path: ${name}`);
  }
  return { header, next };
}

function decodeName(name: Uint8Array, flags: number): string {
  if (flags & FLAGS.utf8Name) return new TextDecoder().decode(name);
  return Array.from(name, (byte) => String.fromCharCode(byte)).join('');
}

/** The pattern for a URL scheme also covers drive letters. */
function leavesArchive(name: string): boolean {
  return name.startsWith('/') || /^[a-z][a-z\d+.-]*:/i.test(name) || name.split('/').includes('..');
}

function checkLocalHeader(bytes: Uint8Array, central: CentralHeader, limit: number): LocalRecord {
  const { u16, u32 } = recordAt(bytes, central.localHeaderOffset);
  const nameStart = central.localHeaderOffset + LENGTHS.localHeader;
  if (nameStart > limit || u32(0) !== SIGNATURES.localHeader) {
    throw invalidZip('Invalid or out-of-bounds local file header');
  }
  const flags = u16(6);
  if (u16(8) !== central.compressionMethod) throw invalidZip('Local file header compression method mismatch');
  const dataOffset = nameStart + u16(26) + u16(28);
  if (dataOffset > limit) throw invalidZip('Local file header exceeds central directory offset');
  if (decodeName(bytes.subarray(nameStart, nameStart + u16(26)), flags) !== central.name) {
    throw invalidZip('Local file header entry name mismatch');
  }
  const dataEnd = dataOffset + central.compressedSize;
  if (dataEnd > limit) throw invalidZip('Local entry compressed data exceeds archive bounds');

  const declared = [central.crc32, central.compressedSize, central.uncompressedSize];
  const local = [u32(14), u32(18), u32(22)];
  const hasDescriptor = flags & FLAGS.dataDescriptor;
  if (hasDescriptor && local.some((value, index) => value !== 0 && value !== declared[index])) {
    throw invalidZip('Local file header data descriptor fields mismatch');
  }
  if (!hasDescriptor && local.some((value, index) => value !== declared[index])) {
    throw invalidZip('Local file header metadata does not match central directory');
  }
  return {
    encrypted: Boolean((flags | central.generalPurposeBitFlag) & FLAGS.encrypted),
    dataOffset,
    dataEnd,
    recordEnd: hasDescriptor ? descriptorEnd(bytes, dataEnd, declared, limit) : dataEnd,
  };
}

/** A data descriptor repeats the CRC and both sizes, with or without a signature in front. */
function descriptorEnd(bytes: Uint8Array, start: number, declared: number[], limit: number): number {
  const { u32 } = recordAt(bytes, start);
  const form = [[SIGNATURES.dataDescriptor, ...declared], declared].find(
    (fields) =>
      start + fields.length * 4 <= limit && fields.every((value, index) => u32(index * 4) === value),
  );
  if (!form) throw invalidZip('Missing or mismatched ZIP data descriptor');
  return start + form.length * 4;
}

/** Entries that share their data let a small archive unpack to any size. */
function checkOverlaps(entries: ZipEntryInfo[]): void {
  let previousEnd = 0;
  for (const entry of entries.toSorted((a, b) => a.localHeaderOffset - b.localHeaderOffset)) {
    if (entry.localHeaderOffset < previousEnd) {
      throw new ZipPreflightError('unsafe-entry', 'Overlapping ZIP local entry regions detected');
    }
    previousEnd = entry.recordEnd;
  }
}
