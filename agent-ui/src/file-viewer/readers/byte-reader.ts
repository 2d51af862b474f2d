/** The part of reading that differs between local and remote sources. */
export interface ByteReader {
  /** Throws if the file's known length is over the bound limits. */
  checkLength(): void;
  getSize(): Promise<number | undefined>;
  getHeadBytes(count: number): Promise<Uint8Array<ArrayBuffer>>;
  getBlob(options: { ignoreReadLimit: boolean }): Promise<Blob>;
}
