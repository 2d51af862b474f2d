/** A file or directory that exists from the start. */
export interface SeedFile {
  /** `halvet://~/…` or `halvet://resources/…`. A directory's URI ends in `/`. */
  uri: string;
  content: string | Uint8Array;
  /** Earlier versions, oldest first. */
  history?: { content: string | Uint8Array; message: string }[];
  /** The last version was deleted: only the history is left. */
  deleted?: boolean;
  modifiedAt?: string;
  tags?: string[];
  access?: string;
  abstract?: string;
  /** Directories only. */
  overview?: string;
}
