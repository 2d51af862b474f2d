/*
 * Serves a Blob or byte array that is already in hand to callers that want its size, its first
 * bytes or the whole as a Blob, and charges the allowance before it hands out content.
 */
import type { ByteReader } from './byte-reader';
import type { ReadAllowance } from './read-budget';

/** Reads a file or a byte buffer, whose length is known from the start. */
export class LocalResourceReader implements ByteReader {
  readonly #content: Blob | Uint8Array<ArrayBuffer>;
  readonly #length: number;
  readonly #allowance: ReadAllowance;
  #blob: Blob | undefined;

  constructor(content: Blob | Uint8Array<ArrayBuffer>, allowance: ReadAllowance) {
    this.#content = content;
    this.#length = content instanceof Blob ? content.size : content.byteLength;
    this.#allowance = allowance;
  }

  checkLength(): void {
    this.#allowance.assertWithinMaximum(this.#length);
  }

  async getSize(): Promise<number> {
    return this.#length;
  }

  async getHeadBytes(count: number): Promise<Uint8Array<ArrayBuffer>> {
    const length = Math.min(count, this.#length);
    // The charge covers what the content can give, so asking for 512 bytes of a 100-byte file
    // charges 100.
    this.#allowance.charge(length);
    const head = this.#content.slice(0, length);
    return head instanceof Blob ? new Uint8Array(await head.arrayBuffer()) : head;
  }

  async getBlob(): Promise<Blob> {
    this.#allowance.charge(this.#length);
    // Bytes are wrapped once and the Blob is kept, so repeated calls return the same one.
    this.#blob ??= this.#content instanceof Blob ? this.#content : new Blob([this.#content]);
    return this.#blob;
  }
}
