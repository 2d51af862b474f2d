import { textFor } from '@desktop-kit/services/interface-language';
import { fieldsOf, textField } from '@shared/untyped-input';
import { READ_FILE_PY, WRITE_FILE_PY } from './file-scripts';
import type { RemoteJsonResult } from './remote-python';

export interface RemoteFileReadResult {
  ok: boolean;
  content: string;
  error?: string;
  /** The file isn't UTF-8, and its text has replacement characters. */
  isGarbled?: boolean;
  /** The machine has answered that there is no such file. */
  isMissing?: boolean;
}
export type RemoteFileWriteResult =
  { ok: true; path: string } | { ok: false; error: string /** By another program. */; isChanged?: boolean };

export interface RemoteWriteOptions {
  mode?: number;
  /** The text that the new one was made from, or null for no file. Any other text is kept. */
  basedOn?: string | null;
}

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
  if (response.ok === true) {
    const content = textField(response, 'content') ?? '';
    return { ok: true, content, isGarbled: response.isGarbled === true };
  }
  const failure = response.isTooLarge
    ? textFor(`${path} 过大，无法读取`, `${path} is too large to read`)
    : errorOf(result);
  const error = failure || '读取远端文件失败';
  // Python's error for a missing file.
  return { ok: false, content: '', error, isMissing: error.startsWith('[Errno 2]') };
}

export async function writeRemoteFile(
  run: RunPython,
  path: string,
  content: string,
  options: RemoteWriteOptions,
): Promise<RemoteFileWriteResult> {
  const result = await run(WRITE_FILE_PY, { content, path, ...options }, 15_000);
  const response = fieldsIn(result);
  if (response.ok === true) return { ok: true, path: textField(response, 'path') ?? path };
  const failure = response.isReadOnly
    ? textFor(`${path} 为只读文件，未写入`, `${path} is read-only. It was kept.`)
    : errorOf(result) || '写入远端文件失败';
  return { ok: false, error: failure, isChanged: response.isChanged === true };
}

const fieldsIn = (result: RemoteJsonResult) => fieldsOf(result.ok ? result.data : undefined);

const errorOf = (result: RemoteJsonResult) =>
  result.ok ? textField(fieldsOf(result.data), 'error') : result.error;
