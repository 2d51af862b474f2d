import { type PlainObject, recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';

export interface FileVersion {
  /** Unique within a file's list. */
  id: string;
  /** The commit to read from or to restore. */
  snapshot: string;
  /** The file's URI in this version. */
  path: string;
  title: string;
  /** The server numbers its versions, and `title` is the number. */
  numbered: boolean;
  /** The version was made by restoring an earlier one. */
  restored: boolean;
  /** Seconds since the epoch. */
  timestamp?: number;
}

/** Reads a commit or a numbered version of the file `uri`. A restore names the file by its `canonicalUri`. */
export function parseFileVersion(item: unknown, uri: string, canonicalUri = uri): FileVersion {
  const fields = recordOrEmpty(item);
  const message = textOrNothing(fields.message) ?? '';
  const restored = isRestoreMessage(message, canonicalUri);
  if (typeof fields.oid === 'string') {
    const timestamp = timeOf(fields.committer) ?? timeOf(fields.author);
    return {
      id: fields.oid,
      snapshot: fields.oid,
      path: uri,
      title: message,
      numbered: false,
      restored,
      timestamp,
    };
  }
  return { ...parseNumberedVersion(fields, uri), restored };
}

/** Whether a commit message is the one that the server writes when it restores the file `uri`. */
export const isRestoreMessage = (message: string, uri: string): boolean =>
  /^restore (.+) to [0-9a-f]{40}$/s.exec(message)?.[1] === uri;

function parseNumberedVersion(fields: PlainObject, uri: string): Omit<FileVersion, 'restored'> {
  const snapshot = textOrNothing(fields.snapshot_id);
  if (!snapshot) throw new Error('Invalid snapshot version');
  return {
    id: String(fields.version_id ?? snapshot),
    snapshot,
    path: textOrNothing(fields.snapshot_path) ?? uri,
    title: String(fields.version_number ?? ''),
    numbered: true,
    timestamp: toSeconds(fields.created_at),
  };
}

const timeOf = (person: unknown) => toSeconds(recordOrEmpty(person).time_seconds);

/** Some servers send the number as a text. */
function toSeconds(value: unknown): number | undefined {
  const seconds = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof seconds === 'number' && !Number.isNaN(new Date(seconds * 1000).getTime())
    ? seconds
    : undefined;
}
