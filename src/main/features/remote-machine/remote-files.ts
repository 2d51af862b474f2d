import { fieldsOf, textField } from '@shared/untyped-input';
import { READ_FILE_PY, WRITE_FILE_PY } from './file-scripts';
import type { RemoteJsonResult } from './remote-python';

export type RemoteFileReadResult = { ok: boolean; content: string; error?: string };
export type RemoteFileWriteResult = { ok: true; path: string } | { ok: false; error: string };

/** Runs a script on the machine that has the file. */
type RunPython = (
  script: string,
  payload: Record<string, unknown>,
  timeoutMs: number,
) => Promise<RemoteJsonResult>;

export async function readRemoteFile(
  run: RunPython,
  path: string,
  maxBytes: number,
): Promise<RemoteFileReadResult> {
  const result = await run(READ_FILE_PY, { maxBytes, path }, 20_000);
  const response = fieldsIn(result);
  if (response.ok === true) return { ok: true, content: textField(response, 'content') ?? '' };
  return { ok: false, content: '', error: errorOf(result) || '读取远端文件失败' };
}

export async function writeRemoteFile(
  run: RunPython,
  path: string,
  content: string,
  mode: number,
): Promise<RemoteFileWriteResult> {
  const result = await run(WRITE_FILE_PY, { content, mode, path }, 15_000);
  const response = fieldsIn(result);
  if (response.ok === true) return { ok: true, path: textField(response, 'path') ?? path };
  return { ok: false, error: errorOf(result) || '写入远端文件失败' };
}

const fieldsIn = (result: RemoteJsonResult) => fieldsOf(result.ok ? result.data : undefined);

const errorOf = (result: RemoteJsonResult) =>
  result.ok ? textField(fieldsOf(result.data), 'error') : result.error;
