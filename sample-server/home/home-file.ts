/** One file of a home directory; the path is relative to it and uses "/". */
export interface HomeFile {
  path: string;
  content: string | Uint8Array;
  changedAt?: Date;
  /** Only the owner may read it. */
  secret?: boolean;
  executable?: boolean;
}

/** A symbolic link to a directory elsewhere in the home. */
export interface HomeLink {
  path: string;
  linkTo: string;
}

export const jsonFile = (path: string, value: unknown, changedAt?: Date): HomeFile => ({
  path,
  content: `${JSON.stringify(value, null, 2)}\n`,
  changedAt,
});

export const jsonLines = (records: unknown[]): string =>
  records.map((record) => `${JSON.stringify(record)}\n`).join('');
