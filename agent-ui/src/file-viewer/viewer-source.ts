interface SourceDetails {
  /** Takes precedence over the file's own name and the address. */
  name?: string;
  /** An explicit type such as `markdown` or `table`; it wins over the name and the content. */
  fileType?: string;
  /** With `reference`, nothing is read from the content while the adapter is chosen. */
  mode?: 'reference';
  /** The file's own size, by which it is admitted. Needed where the source holds only a part of the file. */
  size?: number;
  /** Sources with the same identity are readings of one file, and the open viewer goes on with the later one. */
  identity?: object;
}

/** The file to preview. Compared by identity: a new record restarts the preview, unless both name one file. */
export type ViewerSource = SourceDetails &
  (
    | { kind: 'url'; url: string }
    | { kind: 'file'; file: File }
    | { kind: 'bytes'; bytes: ArrayBuffer | ArrayBufferView }
    /** Text that is decoded already. It is encoded only for a viewer that asks for bytes. */
    | { kind: 'text'; text: string }
  );

/** An auxiliary file that a viewer may read, such as an image of a markdown file. */
export interface ViewerResource {
  key: string;
  source: ViewerSource;
}
