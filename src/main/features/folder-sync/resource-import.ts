import { wait } from '@shared/wait';
import type { ServerRequestOptions, WorkbenchAuthService } from '../workbench-auth/workbench-auth.service';
import type { ChangedFile } from './sync-folder';
import type { FolderSyncRule } from './sync-rule';

export type ImportServer = Pick<WorkbenchAuthService, 'uploadTempBuffer' | 'addResource' | 'getTaskStatus'>;

type TaskOutcome =
  | { state: 'completed' }
  /** "unknown" means that the status request failed; "late" means that the import is still running. */
  | { state: 'failed' | 'unknown' | 'late'; error: string };

const TASK_POLL_INTERVAL_MS = 1200;
const TASK_POLL_MAX_WAIT_MS = 90_000;

/** Resolves once the server has imported the file, and throws if it fails. */
export async function importFile(
  server: ImportServer,
  rule: FolderSyncRule,
  place: { relPath: string; fileName: string; parentUri: string },
  file: ChangedFile,
): Promise<void> {
  const options = { targetKey: rule.targetKey };
  const imports = rule.pendingImports;
  const { relPath } = place;

  // The server may since have finished an import that we stopped waiting for.
  const pending = imports[relPath];
  if (pending?.digest === file.digest) {
    const earlier = await waitForImportTask(server, pending.taskId, options);
    if (earlier.state === 'late') throw new Error(earlier.error);
    if (earlier.state === 'completed') {
      delete imports[relPath];
      return;
    }
  }

  const taskId = await startImport(server, place, file.bytes, options);
  delete imports[relPath];
  if (!taskId) return;
  imports[relPath] = { taskId, digest: file.digest };
  const outcome = await waitForImportTask(server, taskId, options);
  if (outcome.state === 'completed' || outcome.state === 'failed') delete imports[relPath];
  if (outcome.state !== 'completed') throw new Error(outcome.error);
}

/** Returns the task to wait for, if there is one. */
async function startImport(
  server: ImportServer,
  { fileName, parentUri }: { fileName: string; parentUri: string },
  bytes: Buffer,
  options: ServerRequestOptions,
): Promise<string | undefined> {
  const upload = await server.uploadTempBuffer(fileName, bytes, 'application/octet-stream', options);
  if (!upload.ok || !upload.tempFileId) throw new Error(upload.error || '上传临时文件失败');
  const added = await server.addResource(
    { parent: parentUri, createParent: true, directlyUploadMedia: true, tempFileId: upload.tempFileId },
    options,
  );
  if (!added.ok) throw new Error(added.error || '导入资源失败');
  return added.status === 'completed' ? undefined : added.taskId;
}

async function waitForImportTask(
  server: ImportServer,
  taskId: string,
  options: ServerRequestOptions,
): Promise<TaskOutcome> {
  const deadline = Date.now() + TASK_POLL_MAX_WAIT_MS;
  while (Date.now() < deadline) {
    const { ok, state, detail } = await server.getTaskStatus(taskId, options);
    if (ok && state === 'completed') return { state };
    if (!ok || state === 'failed') {
      return { state: ok ? 'failed' : 'unknown', error: detail || '后台资源导入任务失败' };
    }
    await wait(TASK_POLL_INTERVAL_MS);
  }
  return { state: 'late', error: '后台资源导入任务超时，将在下次同步自动重试' };
}
