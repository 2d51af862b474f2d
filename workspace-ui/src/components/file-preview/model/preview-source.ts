/** What a file tab or a level shows: text, bytes or an address. */
export interface PreviewSource {
  /** A `halvet://` URI or a path, for the breadcrumb and for copying. */
  path: string;
  fileName: string;
  /** An explicit type for the choice of the viewer: `markdown`, `image`, a MIME type. */
  fileType?: string;
  /** The empty text is an empty file, or one that isn't loaded yet. */
  content?: string;
  file?: Blob;
  url?: string;
  /** Each line is a statement of its own, so the markdown viewer breaks lines where the text does. */
  keepsLineEnds?: boolean;
  /** Only the head of the file was loaded. */
  truncated?: boolean;
}
