/*
 * Lists, reads and restores the stored versions of a file through a KxClient. A versioned file is
 * listed from a paged endpoint, and a 404 from there falls back to the snapshot log, which also
 * serves files that aren't versioned. Reading a version's content turns a 404 into null only when
 * the server's details, or a follow-up look at the log and the diff, show that the file was
 * deleted. Answers arrive untyped, so their shape is checked here before use. Nothing is kept
 * between calls.
 */
import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { isKxClientError, type KxClientError } from '@workspace-ui/client/kx-client-error';
import { type FileVersion, parseFileVersion } from './file-version';

/** The query parameter that asks for the next page, under the name that the server uses. */
type VersionCursor = { before_snapshot: unknown } | { before_version: unknown };

interface VersionPage {
  /** Newest first. */
  versions: FileVersion[];
  /**
   * Absent on the last page, which is what ends the loop in `readAllPages`.
   */
  next?: VersionCursor;
}

/**
 * The log is requested once and not paged, so commits beyond this number are not listed.
 */
export const VERSION_LOG_LIMIT = 500;
const VERSIONS_PAGE_SIZE = 100;

async function readVersionPage(
  client: KxClient,
  uri: string,
  { limit, cursor }: { limit: number; cursor?: VersionCursor },
  options?: RequestOptions,
): Promise<VersionPage> {
  const page = recordOrEmpty(
    await get(client, ApiPaths.snapshotVersions, { uri, limit, ...cursor }, options),
  );
  // Throwing keeps a malformed answer from looking like a file without versions.
  if (!Array.isArray(page.versions)) throw new Error('Invalid snapshot versions');
  const versions = page.versions.map((item) => parseFileVersion(item, uri, textOrNothing(page.uri)));
  const position = page.next_before_snapshot ?? page.next_before_version;
  if (position == null) return { versions };
  // The cursor goes back under the parameter that matches the field it came in. With
  // `next_before_version: 7` and no `next_before_snapshot` key, the next request carries
  // `before_version: 7`.
  return {
    versions,
    next: 'next_before_snapshot' in page ? { before_snapshot: position } : { before_version: position },
  };
}

/** Lists a file's versions, newest first. A file that isn't `versioned` has only the snapshot log. */
export async function listVersions(
  client: KxClient,
  uri: string,
  versioned: boolean,
  options?: RequestOptions,
): Promise<FileVersion[]> {
  try {
    // The `await` matters: without it a rejection would leave the function past the catch below,
    // and the log would never be tried.
    if (versioned) return await readAllPages(client, uri, options);
  } catch (error) {
    // Only a 404 leads to the log. Other failures, such as an invalid page or a repeated cursor,
    // reach the caller.
    if (!isNotFound(error)) throw error;
  }
  const log = await get(client, ApiPaths.snapshotLog, { paths: [uri], limit: VERSION_LOG_LIMIT }, options);
  if (!Array.isArray(log)) throw new Error('Invalid snapshot log');
  // `restored` is forced to false for a file that isn't versioned, whatever the parsed commit
  // says.
  return log
    .map((commit) => parseFileVersion(commit, uri))
    .map((version) => ({ ...version, restored: versioned && version.restored }));
}

/** Returns a version's text as stored, or null when the file was deleted in that version. */
export async function readVersionContent(
  client: KxClient,
  version: Pick<FileVersion, 'snapshot' | 'path'>,
  options?: RequestOptions,
): Promise<string | null> {
  const query = { target_ref: version.snapshot, path: version.path, raw: false };
  try {
    const file = await client.request<Blob>({
      method: 'GET',
      path: ApiPaths.snapshotShow,
      query,
      responseType: 'blob',
      options,
    });
    // Awaited inside the try, so a failure while reading the body also goes through the catch. It
    // is rethrown there unless it counts as a deletion.
    return await file.text();
  } catch (error) {
    // The first error is rethrown when it doesn't mean a deletion. If the check itself fails, the
    // caller gets that failure instead.
    if (await meansDeleted(error, client, version, options)) return null;
    throw error;
  }
}

/** Makes an earlier version the current one. Fails with the code `CONFLICT` when `latest` no longer is the latest. */
export async function restoreVersion(
  client: KxClient,
  uri: string,
  { version, latest }: Record<'version' | 'latest', Pick<FileVersion, 'snapshot'>>,
  options?: RequestOptions,
): Promise<{ changed: boolean }> {
  // Sending the snapshot that the caller believes is current lets the server refuse when another
  // version has come in since.
  const body = { path: uri, restore_commit_id: version.snapshot, current_commit_id: latest.snapshot };
  const answer = await client.request({ method: 'POST', path: ApiPaths.snapshotRestore, body, options });
  if (answer == null) throw new Error('Invalid snapshot restore response');
  // Any result other than 'noop' counts as a change, also a missing one.
  return { changed: recordOrEmpty(answer).result !== 'noop' };
}

async function readAllPages(client: KxClient, uri: string, options?: RequestOptions): Promise<FileVersion[]> {
  const all: FileVersion[] = [];
  // Holds cursors as JSON, because a Set compares objects by identity and every page brings a new
  // object. Cursors a, b, a throw on the third page, so a longer cycle is caught as well as an
  // immediate repeat.
  const usedCursors = new Set<string>();
  let cursor: VersionCursor | undefined;
  do {
    const { versions, next } = await readVersionPage(
      client,
      uri,
      { limit: VERSIONS_PAGE_SIZE, cursor },
      options,
    );
    all.push(...versions);
    if (next && usedCursors.has(JSON.stringify(next))) throw new Error('Snapshot cursor did not advance');
    usedCursors.add(JSON.stringify(next));
    cursor = next;
  } while (cursor);
  return all;
}

/**
 * Goes from cheap to costly: first the error's own details, then the log, then a diff. Every
 * doubtful case gives false, so that `readVersionContent` reports the error rather than a
 * deletion.
 */
async function meansDeleted(
  error: unknown,
  client: KxClient,
  { snapshot, path }: Pick<FileVersion, 'snapshot' | 'path'>,
  options?: RequestOptions,
): Promise<boolean> {
  if (!isNotFound(error) || error.code !== 'NOT_FOUND') return false;
  const details = recordOrEmpty(error.details);
  if (details.type !== 'git_blob' || typeof details.resource !== 'string') return false;
  // A server that sends `deleted_file` has settled the question, so no further request is made.
  if ('deleted_file' in details) return details.reason === 'path_not_found' && details.deleted_file === true;
  if (details.reason != null && details.reason !== 'path_not_found') return false;

  // Older servers don't say why the file is missing, so ask what this commit did to it.
  const log = await get(client, ApiPaths.snapshotLog, { branch: snapshot, paths: [path], limit: 1 }, options);
  const { oid, parents } = recordOrEmpty(Array.isArray(log) && log[0]);
  // Only the first parent is compared, also for a merge commit.
  const parent = Array.isArray(parents) ? textOrNothing(parents[0]) : undefined;
  // The commit found for this path must be the version itself and must have a parent to compare
  // with. Otherwise this version can't be shown to have deleted the file.
  if (oid !== snapshot || !parent) return false;
  try {
    const diff = recordOrEmpty(
      await get(client, ApiPaths.snapshotDiff, { path, from: parent, to: snapshot }, options),
    );
    // The commits named in the answer must be the two that were asked for, so a diff of another
    // pair proves nothing.
    return diff.change_type === 'deleted' && diff.from_commit === parent && diff.to_commit === snapshot;
  } catch (diffError) {
    // A missing diff leaves the deletion unproven, and the caller then rethrows its own 404.
    if (isNotFound(diffError)) return false;
    throw diffError;
  }
}

const get = (client: KxClient, path: string, query: Record<string, unknown>, options?: RequestOptions) =>
  client.request({ method: 'GET', path, query, options });

const isNotFound = (error: unknown): error is KxClientError =>
  isKxClientError(error) && error.statusCode === 404;
