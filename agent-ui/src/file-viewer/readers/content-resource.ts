import { decodeBytes } from '../decoding/decode-bytes';
import type { ViewerSource } from '../viewer-source';
import type { ByteReader } from './byte-reader';
import { LocalResourceReader } from './local-resource-reader';
import { PreviewResource, type ReaderOptions, type ResourceMeta } from './preview-resource';
import { type PreviewReadBudget, ReadAllowance } from './read-budget';
import { assertWithinReadLimit, ResourceNetworkError } from './reader-errors';
import { RemoteResourceReader } from './remote-resource-reader';
import { bytesOfSource, sourceBlobType } from './source-details';

/** Reads the bytes of a file, a buffer or a URL, and no more of them than it is asked for. */
export class ContentResource extends PreviewResource {
  readonly #allowance = new ReadAllowance();
  readonly #fetcher: typeof fetch | undefined;
  #openReader: ByteReader | undefined;
  #previewLimit = Infinity;

  constructor(source: ViewerSource, options: ReaderOptions = {}) {
    super(source, options);
    this.#fetcher = options.fetcher;
  }

  get #reader(): ByteReader {
    this.#openReader ??= this.#open();
    return this.#openReader;
  }

  #open(): ByteReader {
    const { source, signal } = this;
    if (source.kind === 'url')
      return new RemoteResourceReader(source.url, this.#allowance, { fetcher: this.#fetcher, signal });
    const content = source.kind === 'file' ? source.file : bytesOfSource(source);
    return new LocalResourceReader(content, this.#allowance);
  }

  getMeta(): Promise<ResourceMeta> {
    return this.#read(async () => this.describe(this.source.size ?? (await this.#reader.getSize())));
  }

  /** Returns a copy of the first `count` bytes, or fewer if the file or the preview limit ends before. */
  getHeadBytes(count: number): Promise<Uint8Array<ArrayBuffer>> {
    const length = Math.min(Math.trunc(count), this.#previewLimit);
    return this.#read(async () => (length > 0 ? this.#reader.getHeadBytes(length) : new Uint8Array()));
  }

  /** Returns the whole content, or only its head after a partial admission. */
  async getBlob(type = sourceBlobType(this.source)): Promise<Blob> {
    if (this.#previewLimit !== Infinity) return new Blob([await this.getHeadBytes(Infinity)], { type });
    return this.#read(async () => {
      const blob = await this.#reader.getBlob({ ignoreReadLimit: false });
      assertWithinReadLimit(blob.size, this.#allowance.readLimit);
      return withType(blob, type);
    });
  }

  /** Returns a new buffer on every call, so the caller may transfer it to a worker. */
  async getArrayBuffer(): Promise<ArrayBuffer> {
    const { size } = await this.getBlob();
    // Not through the blob: for a byte buffer that would be a round trip to the browser process.
    return (await this.getHeadBytes(size)).buffer;
  }

  /** Returns the whole file for a download, regardless of the read limit and the preview limit. */
  getOriginalBlob(): Promise<Blob> {
    return this.#read(async () =>
      withType(await this.#reader.getBlob({ ignoreReadLimit: true }), sourceBlobType(this.source)),
    );
  }

  async getObjectURL(): Promise<string> {
    const blob = await this.getBlob();
    return this.objectURLFor(() => blob);
  }

  async getText(encoding = 'utf-8'): Promise<string> {
    return decodeBytes(await this.getArrayBuffer(), encoding);
  }

  setReadLimit(limit: number | false): void {
    this.#allowance.readLimit = limit;
  }

  setPreviewLimit(limit: number): void {
    this.#previewLimit = limit;
  }

  bindReadLimits(budget: PreviewReadBudget, maxBytes?: number): void {
    this.#allowance.bind(budget, maxBytes);
  }

  /** The first failure stops the reader. A release during the wait wins over the result. */
  async #read<T>(operation: () => Promise<T>): Promise<T> {
    try {
      this.signal.throwIfAborted();
      this.#reader.checkLength();
      const result = await operation();
      this.signal.throwIfAborted();
      return result;
    } catch (cause) {
      this.stop(cause instanceof Error ? cause : new ResourceNetworkError('Failed to read file.', { cause }));
      throw this.signal.reason;
    }
  }
}

function withType(blob: Blob, type: string): Blob {
  return blob.type === type ? blob : blob.slice(0, blob.size, type);
}
