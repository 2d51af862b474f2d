import { createHash } from 'node:crypto';

/** A watched folder, on this machine or on another. */
export interface SyncFolder {
  /** Whether it holds just the files with these stamps; found out with less work than a list takes. */
  isUnchanged?(stamps: Record<string, string>): Promise<boolean>;
  list(): Promise<FolderListing>;
  /** Null for a file that has no place on the server: empty, too large, no longer a file. */
  read(file: SyncCandidateFile): Promise<Buffer | null>;
}

export type FolderListing = { ok: true; files: SyncCandidateFile[] } | { ok: false; error: string };

export interface SyncCandidateFile {
  absPath: string;
  /** Below the folder, with "/" on every system. */
  relPath: string;
  /** Size and times: while they stay, so does the content. Absent for a file changed just now. */
  stamp?: string;
  /** SHA-256 of the content, where the folder's machine has computed it. */
  remoteDigest?: string;
}

export interface ChangedFile {
  bytes: Buffer;
  digest: string;
}

export const MAX_FILES_PER_SCAN = 10_000;
export const MAX_SYNC_FILE_BYTES = 20 * 1024 * 1024;

/** Null when the server has this content already. */
export async function loadChangedSyncFile(
  folder: SyncFolder,
  file: SyncCandidateFile,
  storedHash: string | undefined,
): Promise<ChangedFile | null> {
  if (storedHash && file.remoteDigest === storedHash) return null;
  const bytes = await folder.read(file);
  if (!bytes) return null;
  const digest = createHash('sha256').update(bytes).digest('hex');
  return digest === storedHash ? null : { bytes, digest };
}
