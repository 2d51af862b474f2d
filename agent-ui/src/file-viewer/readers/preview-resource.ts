import type { ViewerSource } from '../viewer-source';
import { sourceFileName, sourceMimeType } from './source-details';

export interface ReaderOptions {
  /** Releases the reader when it fires. */
  signal?: AbortSignal;
  fetcher?: typeof fetch;
}

export interface ResourceMeta {
  fileName: string | undefined;
  fileSize: number | undefined;
  mimeType: string | undefined;
}

/** The base of both reader kinds. Once stopped, a reader fails every call with the reason it stopped for. */
export abstract class PreviewResource {
  readonly source: ViewerSource;
  readonly #lifetime = new AbortController();
  #objectURL: string | undefined;

  constructor(source: ViewerSource, { signal }: ReaderOptions = {}) {
    this.source = source;
    if (signal?.aborted) this.dispose();
    else signal?.addEventListener('abort', () => this.dispose(), { signal: this.signal });
  }

  abstract getMeta(): Promise<ResourceMeta>;

  dispose(): void {
    this.stop(new DOMException('Resource has been released.', 'AbortError'));
  }

  /** Fires when the reader stops; its `reason` is the first failure or the release. */
  protected get signal(): AbortSignal {
    return this.#lifetime.signal;
  }

  protected stop(reason: unknown): void {
    this.#lifetime.abort(reason);
    if (this.#objectURL) URL.revokeObjectURL(this.#objectURL);
    this.#objectURL = undefined;
  }

  /** The URL is created once and revoked when the reader stops. */
  protected objectURLFor(createBlob: () => Blob): string {
    this.signal.throwIfAborted();
    this.#objectURL ??= URL.createObjectURL(createBlob());
    return this.#objectURL;
  }

  protected describe(fileSize: number | undefined): ResourceMeta {
    const { source } = this;
    const mimeType = source.kind === 'file' ? source.file.type || undefined : sourceMimeType(source);
    return { fileName: sourceFileName(source), fileSize, mimeType };
  }
}
