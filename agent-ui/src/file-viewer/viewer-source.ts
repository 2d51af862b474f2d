interface SourceDetails {
  /** Takes precedence over the file's own name and the address. */
  name?: string;
  /** An explicit type such as `markdown` or `table`; it wins over the name and the content. */
  fileType?: string;
  /** With `reference`, nothing is read from the content while the adapter is chosen. */
  mode?: 'reference';
}

/** The file to preview. Compared by identity: a new record restarts the preview. */
export type ViewerSource = SourceDetails &
  (
    | { kind: 'url'; url: string }
    | { kind: 'file'; file: File }
    | { kind: 'bytes'; bytes: ArrayBuffer | ArrayBufferView }
  );

/** An auxiliary file that a viewer may read, such as an image of a markdown file. */
export interface ViewerResource {
  key: string;
  source: ViewerSource;
}
