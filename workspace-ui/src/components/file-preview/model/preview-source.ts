/** The content of a file tab or a level: text, bytes or an address. */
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
  /** Present while `content` is only the head of the file. */
  part?: SourcePart;
  /** The file's own size, where the viewer has to admit it by more than its `content`. */
  size?: number;
  /** Sources with the same identity are readings of one file: the open viewer keeps its place in it. */
  identity?: object;
}

/** How much of a file is shown, and what becomes of the rest. */
export interface SourcePart {
  /** Absent if the text ends within its first line. */
  lines?: number;
  /** The lines of the whole file, if they were counted. */
  totalLines?: number;
  /** Absent if the rest is too long to be shown. A `large` one is read only when the user asks for it. */
  rest?: 'loading' | 'large' | 'failed';
  readRest?(): void;
  /** A line that was asked for and lies behind the part that is shown. */
  missingLine?: number;
}
