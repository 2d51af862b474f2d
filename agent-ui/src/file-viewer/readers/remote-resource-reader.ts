/*
 * Downloads a URL step by step into a buffer that later reads reuse. Public reads go through a
 * queue to the pull loop, which opens the request on first use and stores chunks until enough
 * bytes are buffered or the body ends. A chunk is checked against the limits before it is kept. A
 * full read after a head read continues where the first stopped, and an abort cancels the stream
 * and empties the buffer.
 */
import { isAbortError } from '@shared/thrown-values';
import { MIB } from '../admission/size-limits';
import type { ByteReader } from './byte-reader';
import type { ReadAllowance } from './read-budget';
import {
  assertWithinReadLimit,
  DownloadFallbackError,
  ResourceNetworkError,
  ResourceReadLimitError,
} from './reader-errors';

interface RemoteOptions {
  fetcher?: typeof fetch;
  /** Cancels the request and drops what was buffered. */
  signal: AbortSignal;
}

/** Streams a URL with one request, and pulls only as many chunks as its callers ask for. */
export class RemoteResourceReader implements ByteReader {
  readonly #url: string;
  readonly #allowance: ReadAllowance;
  readonly #options: RemoteOptions;
  #response: Promise<Response> | undefined;
  #stream: ReadableStreamDefaultReader<Uint8Array<ArrayBuffer>> | undefined;
  #queue: Promise<unknown> = Promise.resolve();
  #chunks: (Uint8Array<ArrayBuffer> | Blob)[] = [];
  #buffered = 0;
  #complete = false;
  #declaredLength: number | undefined;

  constructor(url: string, allowance: ReadAllowance, options: RemoteOptions) {
    this.#url = url;
    this.#allowance = allowance;
    this.#options = options;
    options.signal.addEventListener('abort', () => this.#drop(), { once: true });
  }

  checkLength(): void {
    if (this.#declaredLength !== undefined) this.#allowance.assertCanRead(this.#declaredLength);
  }

  async getSize(): Promise<number | undefined> {
    // A count of 0 opens the request for its headers but pulls no chunk.
    await this.#readUpTo(0, false);
    if (this.#complete) return this.#buffered;
    // With limits bound and no declared length, the size is found by reading the whole body below,
    // which those limits can stop; unbound, it stays unknown.
    if (this.#declaredLength !== undefined || !this.#allowance.isBound) return this.#declaredLength;
    return (await this.getBlob({ ignoreReadLimit: false })).size;
  }

  async getHeadBytes(count: number): Promise<Uint8Array<ArrayBuffer>> {
    await this.#readUpTo(count, false);
    return new Uint8Array(await this.#assemble().slice(0, Math.min(count, this.#buffered)).arrayBuffer());
  }

  async getBlob({ ignoreReadLimit }: { ignoreReadLimit: boolean }): Promise<Blob> {
    await this.#readUpTo(Infinity, ignoreReadLimit);
    return this.#assemble();
  }

  #assemble(): Blob {
    const [first] = this.#chunks;
    const blob = this.#chunks.length === 1 && first instanceof Blob ? first : new Blob(this.#chunks);
    this.#chunks = [blob];
    return blob;
  }

  /** Reads are queued, so that they never interleave on the one stream. */
  #readUpTo(count: number, ignoreReadLimit: boolean): Promise<void> {
    const read = this.#queue.then(() => this.#pull(count, ignoreReadLimit)).catch(throwReaderError);
    // The caller gets the rejection through `read`; the queue swallows it, or a failed read would
    // keep later ones from running.
    this.#queue = read.catch(() => {});
    return read;
  }

  async #pull(count: number, ignoreReadLimit: boolean): Promise<void> {
    // The promise is kept even if it rejects, so later reads fail alike and send no second
    // request.
    this.#response ??= this.#open();
    const response = await this.#response;
    while (!this.#complete && this.#buffered < count) {
      const chunk = this.#stream ? await this.#stream.read() : await this.#readWithoutStream(response, count);
      // Cancelling ends a pending read as done, so without this check a partial file would count
      // as complete.
      this.#options.signal.throwIfAborted();
      if (chunk.value) this.#store(chunk.value, count, ignoreReadLimit);
      this.#complete = chunk.done;
    }
  }

  async #open(): Promise<Response> {
    const { fetcher = fetch, signal } = this.#options;
    const response = await fetcher(this.#url, { signal });
    this.#stream = response.body?.getReader();
    // An abort during the fetch ran #drop before there was a stream, so it is run again to cancel
    // the body.
    if (signal.aborted) this.#drop();
    signal.throwIfAborted();
    if (!response.ok) throw new ResourceNetworkError(`Failed to fetch file: ${response.status}`);
    this.#declaredLength = declaredLength(response.headers);
    this.checkLength();
    return response;
  }

  async #readWithoutStream(response: Response, count: number) {
    const isEmpty = this.#declaredLength === 0 || response.status === 204 || response.status === 205;
    if (isEmpty) return { done: true, value: undefined };
    // Without a stream the body comes all at once, so neither a head read nor a bound maximum
    // could stop it early.
    if (count !== Infinity || this.#allowance.isBound) throw new ResourceReadLimitError('stream-unavailable');
    return { done: true, value: new Uint8Array(await response.arrayBuffer()) };
  }

  #store(chunk: Uint8Array<ArrayBuffer>, count: number, ignoreReadLimit: boolean): void {
    const total = this.#buffered + chunk.byteLength;
    // Until limits are bound, a head read of 512 bytes may buffer at most 512 plus one largest
    // ordinary chunk; for a full read the bound is Infinity.
    if (!this.#allowance.isBound && total > overReadAllowance(count)) throw new ResourceReadLimitError();
    if (!ignoreReadLimit) assertWithinReadLimit(total, this.#allowance.readLimit);
    // The total is cumulative: chunks of 100 and 50 bytes report 100, then 150, and the second
    // adds 50. A chunk that does not fit throws before it is stored.
    this.#allowance.charge(total);
    this.#chunks.push(chunk);
    this.#buffered = total;
  }

  #drop(): void {
    // Cancelling rejects if the stream has already failed, which its reader has reported.
    this.#stream?.cancel().catch(() => {});
    this.#chunks = [];
  }
}

/** The length of a compressed body says nothing about the file's. */
function declaredLength(headers: Headers): number | undefined {
  const encoding = headers.get('content-encoding')?.trim().toLowerCase() ?? 'identity';
  const length = headers.get('content-length') ?? '';
  // The digit test matters for a missing header, since Number('') is 0 and would declare an empty
  // file.
  const isUsable = encoding === 'identity' && /^\d+$/.test(length) && Number.isSafeInteger(Number(length));
  return isUsable ? Number(length) : undefined;
}

/** Chromium delivers a fast response in chunks of up to this size, however the server sent it. */
const LARGEST_ORDINARY_CHUNK = 2 * MIB;

/** A head read may overshoot by one chunk, but a huge chunk must not make it swallow the file. */
function overReadAllowance(count: number): number {
  return count + LARGEST_ORDINARY_CHUNK;
}

function throwReaderError(cause: unknown): never {
  const isKnown =
    cause instanceof DownloadFallbackError || cause instanceof ResourceNetworkError || isAbortError(cause);
  throw isKnown ? cause : new ResourceNetworkError('Failed to fetch file.', { cause });
}
