export const SIGNATURES = {
  localHeader: 0x04034b50,
  centralHeader: 0x02014b50,
  endRecord: 0x06054b50,
  zip64Locator: 0x07064b50,
  /** Also the first four bytes of an archive that was written to span several disks. */
  dataDescriptor: 0x08074b50,
  /** Not a ZIP record: Office stores encrypted documents in an OLE compound file. */
  compoundFile: 0xe011cfd0,
};

/** The lengths of the records' fixed parts. */
export const LENGTHS = { localHeader: 30, centralHeader: 46, endRecord: 22 };

export const FLAGS = { encrypted: 0x1, dataDescriptor: 0x8, utf8Name: 0x800 };

export const METHODS = { stored: 0, deflate: 8 };

export type Bytes = Uint8Array<ArrayBuffer>;

export type ZipErrorCode = 'invalid-zip' | 'unsupported-zip' | 'unsafe-entry' | 'over-limit';

export class ZipPreflightError extends Error {
  override name = 'ZipPreflightError';
  readonly code: ZipErrorCode;

  constructor(code: ZipErrorCode, message: string) {
    super(message);
    this.code = code;
  }

  /** Whether the archive looks hostile rather than damaged. */
  get isSecurityLimit(): boolean {
    return this.code === 'unsafe-entry' || this.code === 'over-limit';
  }
}

export const invalidZip = (message: string) => new ZipPreflightError('invalid-zip', message);
export const unsupportedZip = (message: string) => new ZipPreflightError('unsupported-zip', message);
export const overLimit = (message: string) => new ZipPreflightError('over-limit', message);

/** Reads the little-endian fields of the record that starts at `start`. */
export function recordAt(bytes: Uint8Array, start: number) {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  return {
    u16: (offset: number) => view.getUint16(start + offset, true),
    u32: (offset: number) => view.getUint32(start + offset, true),
  };
}

/** Returns the file's first four bytes as a value of `SIGNATURES`. */
export function leadingSignature(bytes: Uint8Array): number | undefined {
  return bytes.length < 4 ? undefined : recordAt(bytes, 0).u32(0);
}
