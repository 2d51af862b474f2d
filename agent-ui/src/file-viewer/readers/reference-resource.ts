/*
 * Turns a source into a loadable URL: an address is passed on as it is, while a file, bytes or
 * text gets one object URL that the base class keeps and revokes.
 */
import { PreviewResource, type ResourceMeta } from './preview-resource';
import { bytesOfSource, sourceBlobType } from './source-details';

/** Gives a viewer a URL that the platform can load, without reading the file. */
export class ReferenceResource extends PreviewResource {
  async getMeta(): Promise<ResourceMeta> {
    this.signal.throwIfAborted();
    return this.describe(this.source.kind === 'file' ? this.source.file.size : undefined);
  }

  async getReferenceURL(): Promise<string> {
    // The url branch returns before objectURLFor could make its own check, so a stopped reader
    // must be caught here.
    this.signal.throwIfAborted();
    const { source } = this;
    if (source.kind === 'url') return source.url;
    return this.objectURLFor(() =>
      source.kind === 'file'
        ? source.file
        : new Blob([bytesOfSource(source)], { type: sourceBlobType(source) }),
    );
  }
}
