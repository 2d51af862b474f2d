import { recordOrEmpty, textOrEmpty } from '@ui-base/records/plain-object';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import { isNotFoundError } from '../../server-requests/compile-request-error';
import { proxyBlob, proxyGetResult, proxyPostResult, withQuery } from '../../server-requests/proxy-requests';
import type {
  SnapshotContent,
  SnapshotDiff,
  SnapshotRestoreInput,
  SnapshotRestoreResult,
  SnapshotVersionsPage,
} from '../model/compile-data-source';
import { normalizeSnapshotVersion } from './normalize-compile-records';
import { filledText, requireList, requireRecord, requireText } from './response-fields';

const VERSIONS_PAGE_SIZE = 20;

export async function listVersions(
  uri: string,
  beforeSnapshot: string | null | undefined,
  signal?: AbortSignal,
): Promise<SnapshotVersionsPage> {
  const query = { before_snapshot: beforeSnapshot, limit: VERSIONS_PAGE_SIZE, uri };
  const page = recordOrEmpty(await proxyGetResult(ApiPaths.snapshotVersions, query, signal));
  return {
    uri: textOrEmpty(page.uri),
    versions: requireList(page.versions, 'versions').map(normalizeSnapshotVersion),
    nextBeforeSnapshot: filledText(page.next_before_snapshot) ?? null,
  };
}

export async function readContent(
  uri: string,
  commitId: string,
  signal?: AbortSignal,
): Promise<SnapshotContent> {
  const path = withQuery(ApiPaths.snapshotShow, { path: uri, raw: false, target_ref: commitId });
  try {
    const { blob, headers } = await proxyBlob(path, signal);
    const time = headers.get('x-snapshot-time-seconds')?.trim() ?? '';
    const commitTimeSeconds = /^-?\d+$/.test(time) ? Number(time) : null;
    return { uri, commitId, content: await blob.text(), commitTimeSeconds, isDeleted: false };
  } catch (error) {
    if (!meansDeleted(error)) throw error;
    return { uri, commitId, content: '', commitTimeSeconds: null, isDeleted: true };
  }
}

export async function readDiff(
  uri: string,
  from: string,
  to: string,
  signal?: AbortSignal,
): Promise<SnapshotDiff> {
  const query = { from, path: uri, raw: false, to };
  const diff = recordOrEmpty(await proxyGetResult(ApiPaths.snapshotDiff, query, signal));
  return {
    uri: textOrEmpty(diff.path),
    fromCommitId: textOrEmpty(diff.from_commit),
    toCommitId: textOrEmpty(diff.to_commit),
    diffText: requireText(diff.diff_text, 'diff'),
  };
}

export async function readImage(uri: string): Promise<Blob> {
  return (await proxyBlob(withQuery(ApiPaths.contentDownload, { uri }))).blob;
}

export async function restore(input: SnapshotRestoreInput): Promise<SnapshotRestoreResult> {
  const body = {
    current_commit_id: input.currentCommitId,
    path: input.uri,
    restore_commit_id: input.restoreCommitId,
  };
  const restored = requireRecord(await proxyPostResult(ApiPaths.snapshotRestore, { body }), 'confirmation');
  return {
    result: textOrEmpty(restored.result),
    snapshotId: textOrEmpty(restored.snapshot_id),
    uri: textOrEmpty(restored.uri),
  };
}

const meansDeleted = (error: unknown) =>
  isNotFoundError(error) && recordOrEmpty(error.details).deleted_file === true;
