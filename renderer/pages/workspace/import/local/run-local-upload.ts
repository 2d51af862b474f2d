import { textIn } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { InterfaceLanguage } from '@shared/preferences';
import { messageOf } from '../flow/message-of';
import { pollImportTask } from '../flow/poll-import-task';
import { SHARED_RESOURCES_ROOT } from '../flow/resource-roots';
import { uploadTempFile } from '../flow/upload-temp-file';
import { ancestorPaths, type LocalUploadResourceItem } from './sources/local-upload-item';

/** The counts cover files and folders. */
export interface LocalUploadProgress {
  currentName: string;
  done: number;
  total: number;
  /** One sentence for each file or folder that failed. */
  failures: readonly string[];
}

export interface LocalUploadRun {
  items: LocalUploadResourceItem[];
  /** A normalised target directory. */
  target: string;
  language: InterfaceLanguage;
  onProgress(progress: LocalUploadProgress): void;
  onFailure(message: string): void;
}

export interface LocalUploadResult {
  /** The URIs of the submitted files, in order. */
  fileUris: string[];
  failedCount: number;
}

/** Creates the folders, then imports the files one by one. A failed item doesn't stop the run. */
export async function runLocalUpload({
  items,
  target,
  language,
  onProgress,
  onFailure,
}: LocalUploadRun): Promise<LocalUploadResult> {
  const text = textIn(language);
  const fileUris: string[] = [];
  const failures: string[] = [];
  let done = 0;
  const report = (currentName: string) =>
    onProgress({ currentName, done, total: items.length, failures: [...failures] });

  async function attempt(name: string, work: () => Promise<void>): Promise<void> {
    try {
      await work();
      done++;
    } catch (error) {
      const reason = messageOf(error) || text('导入失败，请重试', 'Import failed. Please try again.');
      const message = text(`${name} 上传失败：${reason}`, `Failed to upload ${name}: ${reason}`);
      failures.push(message);
      onFailure(message);
    }
  }

  report(text('正在准备目录…', 'Preparing directories…'));
  const targetKey = await DesktopApi.workbench.getTargetKey();

  const createFolder = folderCreator(target, targetKey, text('创建目录失败', 'Failed to create directory'));
  const folders = items.filter(({ kind }) => kind === 'directory').map(({ relativePath }) => relativePath);
  for (const path of folders.sort()) await attempt(path, () => createFolder(path));

  for (const { file, relativePath } of items) {
    if (!file) continue;
    report(file.name);
    const parent = target + relativePath.slice(0, relativePath.lastIndexOf('/') + 1);
    const onProcessing = () => report(file.name + text('（解析与索引中…）', ' (parsing & indexing…)'));
    await attempt(file.name, async () => {
      fileUris.push(await importFile(file, { parent, targetKey, language, onProcessing }));
    });
  }

  if (failures.length === 0) report(text('已全部提交至 Quorindale', 'All files submitted to Quorindale'));
  else if (done === 0) report(text('全部文件导入失败', 'All files failed to import'));
  else report(text('部分文件导入失败', 'Some files failed to import'));
  return { fileUris, failedCount: failures.length };
}

/** Returns a function that creates a folder below `target`, parents first, and throws the server's refusal. */
function folderCreator(target: string, targetKey: string, fallbackError: string) {
  const existing = new Set<string>();
  return async (path: string): Promise<void> => {
    // A personal root may not exist yet. A refusal here matters only if the folder below fails too.
    if (target !== SHARED_RESOURCES_ROOT && existing.size === 0)
      await DesktopApi.workbench.createDirectory(target, targetKey);
    for (const folder of [...ancestorPaths(path), path]) {
      if (existing.has(folder)) continue;
      const { ok, alreadyExists, error } = await DesktopApi.workbench.createDirectory(
        `${target}${folder}/`,
        targetKey,
      );
      if (!ok && !alreadyExists) throw new Error(error || fallbackError);
      existing.add(folder);
    }
  };
}

interface FileImport {
  parent: string;
  targetKey: string;
  language: InterfaceLanguage;
  onProcessing(): void;
}

/** Returns the resource's URI, or its directory if the server names none. Throws the reason for a failure. */
async function importFile(
  file: File,
  { parent, targetKey, language, onProcessing }: FileImport,
): Promise<string> {
  const text = textIn(language);
  const tempFileId = await uploadTempFile(file, targetKey, text('临时上传失败', 'Temporary upload failed'));
  const { ok, error, rootUri, taskId } = await DesktopApi.workbench.addResource({
    parent,
    createParent: parent !== SHARED_RESOURCES_ROOT,
    directlyUploadMedia: true,
    tempFileId,
    targetKey,
  });
  if (!ok) throw new Error(error || text('导入提交失败', 'Failed to submit import'));
  if (!taskId) return rootUri || parent;
  onProcessing();
  const task = await pollImportTask(taskId, language, targetKey);
  if (task.error) throw new Error(task.error);
  return task.uri || rootUri || parent;
}
