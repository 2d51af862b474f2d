// Without the character maps a Chinese page has no text, and without the decoders a scan is blank.
const FILES = import.meta.glob<string>(
  [
    '../../../../../node_modules/pdfjs-dist/cmaps/*.bcmap',
    '../../../../../node_modules/pdfjs-dist/standard_fonts/*.{pfb,ttf}',
    '../../../../../node_modules/pdfjs-dist/wasm/{jbig2,openjpeg}.wasm',
  ],
  { query: '?url&no-inline', import: 'default', eager: true, exhaustive: true },
);

const URLS_BY_NAME = new Map(Object.entries(FILES).map(([path, url]) => [path.split('/').pop(), url]));

/** Gives pdf.js its data files. It asks by name, and the build has renamed them. */
export class PdfDataFiles {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const url = URLS_BY_NAME.get(filename);
    const response = url ? await fetch(url) : undefined;
    if (!response?.ok) throw new Error(`Unable to load the PDF data file ${filename}`);
    return new Uint8Array(await response.arrayBuffer());
  }
}
