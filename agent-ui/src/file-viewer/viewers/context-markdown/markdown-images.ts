export type LoadImageBlob = (source: string) => Promise<Blob | null | undefined> | undefined;

const LOADED_BY_THE_BROWSER = /^(?:(?:https?:)?\/\/|data:|blob:)/i;

/** Loads each image of a document once, and owns the object URLs made for them. */
export class MarkdownImages {
  readonly #load: LoadImageBlob | undefined;
  readonly #results = new Map<string, Promise<string>>();
  readonly #objectURLs: string[] = [];
  #isReleased = false;

  constructor(load: LoadImageBlob | undefined) {
    this.#load = load;
  }

  /** Returns an address that the browser can load. */
  async addressOf(source: string): Promise<string> {
    if (LOADED_BY_THE_BROWSER.test(source)) return source;
    const result = this.#results.get(source) ?? this.#fetch(source);
    this.#results.set(source, result);
    return result;
  }

  release(): void {
    this.#isReleased = true;
    for (const url of this.#objectURLs.splice(0)) URL.revokeObjectURL(url);
  }

  async #fetch(source: string): Promise<string> {
    const blob = await this.#load?.(source);
    if (!blob || this.#isReleased) throw new Error('Markdown image unavailable');
    const url = URL.createObjectURL(blob);
    this.#objectURLs.push(url);
    return url;
  }
}
