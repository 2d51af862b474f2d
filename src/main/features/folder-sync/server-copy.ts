import { createHash } from 'node:crypto';
import { textFor } from '@desktop-kit/services/interface-language';
import type { DataPlaneEntry } from '@shared/data-plane';
import { forEachConcurrently } from '@shared/for-each-concurrently';
import { trimTrailingSlashes } from '@shared/slash-paths';
import type { WorkbenchAuthService } from '../workbench-auth/workbench-auth.service';
import { type ChangedFile, MAX_SYNC_FILE_BYTES } from './sync-folder';
import { type FolderSyncRule, forgetFile } from './sync-rule';
import { resolveTargetParentUri, resolveTargetUri } from './target-uri';

export type ServerFiles = Pick<WorkbenchAuthService, 'findEntry' | 'downloadFile' | 'listDir'>;

/**
 * The server's file at a synced file's address: absent, as we left it, equal to the file here, or something
 * that we didn't write.
 */
export interface ServerCopy {
  state: 'absent' | 'ours' | 'same' | 'foreign';
  /** The size and time of the file, to recognise it later. */
  stamp?: string;
}

/** Thrown when the server can't be reached or refuses the key, so that trying other files would be no use. */
export class ServerUnavailableError extends Error {}

/** Thrown when the target directory is gone, and sending a file would create it anew. */
export class TargetMissingError extends Error {}

const LOOK_TIMEOUT_MS = 30_000;
const TRANSFER_TIMEOUT_MS = 300_000;
const LISTINGS_AT_ONCE = 3;

/** Throws if the server doesn't say what it has. */
export async function findServerCopy(
  server: ServerFiles,
  rule: FolderSyncRule,
  relPath: string,
  { digest }: ChangedFile,
): Promise<ServerCopy> {
  const uri = resolveTargetUri(rule.targetUri, relPath);
  const entry = await findEntry(server, rule, uri);
  if (!entry) return { state: 'absent' };
  const { isDir, size } = entry;
  const stamp = serverStampOf(entry);
  if (stamp && stamp === rule.serverStamps[relPath]) return { state: 'ours', stamp };
  if (isDir || (size !== undefined && size > MAX_SYNC_FILE_BYTES)) return { state: 'foreign', stamp };

  // The server may have touched the file without changing it, and rules of earlier versions have no stamps.
  const download = await server.downloadFile(uri, limitedTo(rule, TRANSFER_TIMEOUT_MS));
  if (!download.ok) throw new Error(download.error);
  const stored = createHash('sha256').update(download.bytes).digest('hex');
  const attempt = rule.pendingImports[relPath];
  if (stored === digest) {
    // The server may have kept the file of an import that it couldn't process.
    return { state: attempt?.digest === digest && attempt.hasFailed ? 'ours' : 'same', stamp };
  }
  if (stored === rule.fileHashes[relPath] || stored === attempt?.digest) return { state: 'ours', stamp };
  if (size !== undefined && download.bytes.length !== size) {
    // This is a gateway's page, or the file has changed since.
    throw new Error(textFor('无法读取服务器上的文件', "The server's copy could not be read"));
  }
  return { state: 'foreign', stamp };
}

/** Returns the stamp of a file on the server, or undefined if there is none. Throws if the server doesn't say. */
export async function readServerStamp(
  server: ServerFiles,
  rule: FolderSyncRule,
  relPath: string,
): Promise<string | undefined> {
  const entry = await findEntry(server, rule, resolveTargetUri(rule.targetUri, relPath));
  return entry ? serverStampOf(entry) : undefined;
}

/** Remembers the file that the server has just imported. */
export async function noteServerCopy(
  server: ServerFiles,
  rule: FolderSyncRule,
  relPath: string,
  { content }: ChangedFile,
): Promise<void> {
  delete rule.serverStamps[relPath];
  const uri = resolveTargetUri(rule.targetUri, relPath);
  const found = await lookAt(server, rule, uri);
  const entry = found.ok ? found.entry : null;
  // Another size means that somebody has replaced the file already.
  const stamp = entry?.size === content.size ? serverStampOf(entry) : undefined;
  if (stamp) rule.serverStamps[relPath] = stamp;
}

/**
 * Forgets the files that the server no longer has, so that they are sent again. After a move to another
 * connection, only files that are there exactly as we left them are kept. Throws if a listing fails.
 */
export async function forgetLostFiles(
  server: ServerFiles,
  rule: FolderSyncRule,
  isWanted: () => boolean,
): Promise<void> {
  const directories = new Map<string, string[]>();
  for (const relPath of Object.keys(rule.fileHashes)) {
    const parentUri = resolveTargetParentUri(rule.targetUri, relPath);
    const others = directories.get(parentUri);
    if (others) others.push(relPath);
    else directories.set(parentUri, [relPath]);
  }
  await forEachConcurrently(directories, LISTINGS_AT_ONCE, async ([parentUri, relPaths]) => {
    if (!isWanted()) return;
    const listing = await server.listDir(parentUri, {
      showsHidden: true,
      ...limitedTo(rule, TRANSFER_TIMEOUT_MS),
    });
    if (!listing.ok && !listing.isMissing) throw failureOf(listing);
    const stamps = new Map(listing.entries.map((entry) => [nameKey(entry.name), serverStampOf(entry)]));
    for (const relPath of relPaths) {
      const name = nameKey(relPath.slice(relPath.lastIndexOf('/') + 1));
      const isAsWeLeftIt = stamps.get(name) !== undefined && stamps.get(name) === rule.serverStamps[relPath];
      if (!stamps.has(name) || (rule.isMoved && !isAsWeLeftIt)) forgetFile(rule, relPath);
    }
  });
  if (isWanted()) rule.isMoved = undefined;
}

/** Throws if the server says that the target directory is gone. It may refuse to look at a root. */
export async function requireTarget(server: ServerFiles, rule: FolderSyncRule): Promise<void> {
  const found = await lookAt(server, rule, trimTrailingSlashes(rule.targetUri));
  if (!found.ok && found.isUnavailable) throw failureOf(found);
  if (!found.ok || found.entry) return;
  throw new TargetMissingError(
    textFor(
      '目标目录已在服务器上移动或删除。请用新的目标重新添加此目录并移除此项，或点击“立即同步”将全部文件发送到原目标',
      'The target was moved or deleted on the server. Add the folder again with its new target and remove this entry, or send everything to the old target with "Sync Now"',
    ),
  );
}

/** Returns null if there is nothing. Throws if the server doesn't say. */
async function findEntry(
  server: ServerFiles,
  rule: FolderSyncRule,
  uri: string,
): Promise<DataPlaneEntry | null> {
  const found = await lookAt(server, rule, uri);
  if (found.ok) return found.entry;
  if (found.isUnavailable && found.hasResponse) {
    // A gateway may fail for a single file, which must not hold back the others.
    const target = await lookAt(server, rule, trimTrailingSlashes(rule.targetUri));
    if (target.ok || !target.isUnavailable) throw new Error(found.error);
  }
  throw failureOf(found);
}

const lookAt = (server: ServerFiles, rule: FolderSyncRule, uri: string) =>
  server.findEntry(uri, limitedTo(rule, LOOK_TIMEOUT_MS));

const failureOf = ({ error, isUnavailable }: { error?: string; isUnavailable?: boolean }) =>
  isUnavailable ? new ServerUnavailableError(error) : new Error(error);

const limitedTo = ({ targetKey }: FolderSyncRule, timeoutMs: number) => ({
  targetKey,
  signal: AbortSignal.timeout(timeoutMs),
});

const serverStampOf = ({ size, updatedAt }: DataPlaneEntry): string | undefined =>
  updatedAt && `${size}:${updatedAt}`;

/** File systems and servers may compose accents differently. */
const nameKey = (name: string) => name.normalize('NFC');
