import { ReadableStream as NodeStream } from 'node:stream/web';

/**
 * A file that is read while it is sent, each time from its source. Only `size` and `stream` know the content: a
 * copy or a slice would be empty.
 */
export class StreamedFile extends File {
  readonly #size: number;
  readonly #read: () => AsyncIterable<Uint8Array>;

  constructor(
    name: string,
    { size, type }: { size: number; type?: string },
    read: () => AsyncIterable<Uint8Array>,
  ) {
    super([], name, { type });
    this.#size = size;
    this.#read = read;
  }

  override get size(): number {
    return this.#size;
  }

  override stream(): ReadableStream<Uint8Array<ArrayBuffer>> {
    return NodeStream.from(this.#read()) as ReadableStream<Uint8Array<ArrayBuffer>>;
  }
}
