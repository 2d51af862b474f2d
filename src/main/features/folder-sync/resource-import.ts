import { textFor } from '@desktop-kit/services/interface-language';
import { wait } from '@shared/wait';
import type { WorkbenchAuthService } from '../workbench-auth/workbench-auth.service';
import type { ChangedFile } from './sync-folder';
import type { FolderSyncRule } from './sync-rule';

export type ImportServer = Pick<WorkbenchAuthService, 'uploadTempFile' | 'addResource' | 'getTaskStatus'>;

type TaskOutcome =
  | { state: 'completed' }
  /** "unknown" means that the status request failed; "late" means that the import is still running. */
  | { state: 'failed' | 'unknown' | 'late'; error: string };

const TASK_POLL_INTERVAL_MS = 1200;
const TASK_POLL_MAX_WAIT_MS = 90_000;
const REQUEST_TIMEOUT_MS = 60_000;
const SLOWEST_BYTES_PER_MS = 50;

/**
 * Resolves to true once the server has imported the file, and throws if it fails. `mayReplace` is asked after the
 * upload, which can take minutes. If it returns false, nothing is imported.
 */
export async function importFile(
  server: ImportServer,
  rule: FolderSyncRule,
  place: { relPath: string; parentUri: string },
  file: ChangedFile,
  mayReplace: () => Promise<boolean>,
): Promise<boolean> {
  const { targetKey, pendingImports: imports } = rule;
  const { relPath } = place;
  const { digest, content } = file;

  // The server may since have finished an import that we stopped waiting for.
  const pending = imports[relPath];
  if (pending?.taskId && pending.digest === digest) {
    const earlier = await waitForImportTask(server, pending.taskId, targetKey);
    if (earlier.state === 'late') throw new Error(earlier.error);
    if (earlier.state === 'completed') {
      delete imports[relPath];
      return true;
    }
  }

  const tempFileId = await uploadFile(server, content, targetKey);
  if (!(await mayReplace())) return false;
  // Should the response get lost, the file is still recognised as ours.
  imports[relPath] = { digest };
  const taskId = await startImport(server, place.parentUri, tempFileId, targetKey);
  if (taskId) {
    imports[relPath] = { digest, taskId };
    const outcome = await waitForImportTask(server, taskId, targetKey);
    if (outcome.state === 'failed') imports[relPath] = { digest, hasFailed: true };
    if (outcome.state !== 'completed') throw new Error(outcome.error);
  }
  delete imports[relPath];
  return true;
}

async function uploadFile(server: ImportServer, file: File, targetKey: string): Promise<string> {
  const signal = AbortSignal.timeout(REQUEST_TIMEOUT_MS + Math.ceil(file.size / SLOWEST_BYTES_PER_MS));
  const upload = await server.uploadTempFile(file, { targetKey, signal });
  if (!upload.ok || !upload.tempFileId)
    throw new Error(upload.error || textFor('上传临时文件失败', 'The upload failed'));
  return upload.tempFileId;
}

/** Returns the task to wait for, if there is one. */
async function startImport(
  server: ImportServer,
  parent: string,
  tempFileId: string,
  targetKey: string,
): Promise<string | undefined> {
  const added = await server.addResource(
    { parent, createParent: true, directlyUploadMedia: true, tempFileId },
    { targetKey, signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS) },
  );
  if (!added.ok) throw new Error(added.error || textFor('导入资源失败', 'The import failed'));
  return added.status === 'completed' ? undefined : added.taskId;
}

async function waitForImportTask(
  server: ImportServer,
  taskId: string,
  targetKey: string,
): Promise<TaskOutcome> {
  const deadline = performance.now() + TASK_POLL_MAX_WAIT_MS;
  while (performance.now() < deadline) {
    const signal = AbortSignal.timeout(REQUEST_TIMEOUT_MS);
    const { ok, state, detail } = await server.getTaskStatus(taskId, { targetKey, signal });
    if (ok && state === 'completed') return { state };
    if (!ok || state === 'failed') {
      return {
        state: ok ? 'failed' : 'unknown',
        error: detail || textFor('后台资源导入任务失败', 'The import task failed'),
      };
    }
    await wait(TASK_POLL_INTERVAL_MS);
  }
  return {
    state: 'late',
    error: textFor(
      '后台资源导入任务超时，将在下次同步自动重试',
      'The import task takes too long. The next sync looks at it again',
    ),
  };
}
