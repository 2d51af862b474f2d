import { ContentResource } from '../../readers/content-resource';
import type { ResourceMap } from '../../readers/open-readers';
import { isInlineImage } from './prepared-markdown';

export type LoadImageBlob = (destination: string) => Promise<Blob | null | undefined> | undefined;

/** Loads each image of a document once, and owns the object URLs made for them. */
export class MarkdownImages {
  readonly #load: LoadImageBlob | undefined;
  readonly #results = new Map<string, Promise<string>>();
  readonly #objectURLs: string[] = [];
  #isReleased = false;

  constructor(load: LoadImageBlob | undefined) {
    this.#load = load;
  }

  /** Returns `resources` with an entry for each placeholder whose image can be had. */
  addTo(resources: ResourceMap, destinations: ReadonlyMap<string, string>): ResourceMap {
    const all = new Map(resources);
    for (const [placeholder, destination] of destinations) {
      if (all.has(placeholder) || !(this.#load || isInlineImage(destination))) continue;
      all.set(placeholder, new ImageResource(() => this.#addressOf(destination)));
    }
    return all;
  }

  release(): void {
    this.#isReleased = true;
    for (const url of this.#objectURLs.splice(0)) URL.revokeObjectURL(url);
  }

  async #addressOf(destination: string): Promise<string> {
    if (isInlineImage(destination)) return destination;
    const result = this.#results.get(destination) ?? this.#fetch(destination);
    this.#results.set(destination, result);
    return result;
  }

  async #fetch(destination: string): Promise<string> {
    const request = this.#load?.(destination);
    if (!request) throw new Error('Markdown image loader unavailable');
    const blob = await request;
    if (!blob || this.#isReleased) throw new Error('Markdown image unavailable');
    const url = URL.createObjectURL(blob);
    this.#objectURLs.push(url);
    return url;
  }
}

/** The markdown viewer asks a resource for nothing but its address. */
class ImageResource extends ContentResource {
  readonly #address: () => Promise<string>;

  constructor(address: () => Promise<string>) {
    super({ kind: 'bytes', bytes: new Uint8Array() });
    this.#address = address;
  }

  override getObjectURL(): Promise<string> {
    return this.#address();
  }
}
