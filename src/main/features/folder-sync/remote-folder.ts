import { textFor } from '@desktop-kit/services/interface-language';
import type { RemoteMachine } from '@shared/machines';
import { type Fields, fieldsOf, numberField, textField, textListField } from '@shared/untyped-input';
import type { RemoteMachineService } from '../remote-machine/remote-machine.service';
import { REMOTE_READ_BINARY_PY, REMOTE_VALIDATE_DIR_PY } from './folder-scripts';
import REMOTE_SCAN_FOLDER_PY from './scan-folder.py?raw';
import {
  type FolderListing,
  MAX_FILES_PER_SCAN,
  MAX_SYNC_FILE_BYTES,
  type SyncCandidateFile,
  type SyncFolder,
} from './sync-folder';
import { readLeftOut, withLeftOut } from './sync-rule';
import { staysBelowTarget } from './target-uri';

/** A saved machine and the service that runs scripts on it. */
export interface RemoteHost {
  machine: RemoteMachine;
  service: Pick<RemoteMachineService, 'execPythonJson'>;
}

export type RemoteFolderCheck =
  { ok: true; resolvedPath: string; folderName: string } | { ok: false; error: string };

// In Base64 this stays well below what one remote command may print.
const PIECE_BYTES = 8 * 1024 * 1024;

/** `known` has the stamps of files whose hash we have already. */
export function remoteFolder(host: RemoteHost, root: string, known: Record<string, string>): SyncFolder {
  return {
    list: () => scanRemoteFolderFiles(host, root, known),
    read: ({ absPath }) => readRemoteFileBuffer(host, absPath, MAX_SYNC_FILE_BYTES),
  };
}

export async function validateRemoteFolder(host: RemoteHost, path: string): Promise<RemoteFolderCheck> {
  const missing = textFor(
    '远端目录不存在或不可访问',
    'The remote folder does not exist or cannot be accessed',
  );
  const response = await runScript(host, REMOTE_VALIDATE_DIR_PY, { path, missing }, 15_000);
  if (response.ok !== true) {
    const error = textField(response, 'error') || missing;
    return { ok: false, error };
  }
  const resolvedPath = textField(response, 'resolvedPath') || path;
  return { ok: true, resolvedPath, folderName: textField(response, 'folderName') || resolvedPath };
}

async function scanRemoteFolderFiles(
  host: RemoteHost,
  rootDir: string,
  known: Record<string, string>,
): Promise<FolderListing> {
  const payload = { known, maxBytes: MAX_SYNC_FILE_BYTES, maxFiles: MAX_FILES_PER_SCAN, rootDir };
  const response = await runScript(host, REMOTE_SCAN_FOLDER_PY, payload, 30_000);
  if (response.exists === false) {
    const { name } = host.machine;
    const error = textFor(
      `远端目录不存在或不可访问（${name}）`,
      `The remote folder does not exist or cannot be accessed (${name})`,
    );
    return { ok: false, error };
  }
  if (response.ok !== true) {
    const failure = textFor('扫描远端目录失败', 'The remote folder could not be scanned');
    const error = textField(response, 'error') || failure;
    return { ok: false, error, isUnanswered: response.isUnanswered === true };
  }
  const listed = Array.isArray(response.files) ? response.files.map(candidateOf) : [];
  // The machine may list any path, such as "../x".
  const files = listed.filter(({ relPath }) => staysBelowTarget(relPath));
  const strays = listed.map(({ relPath }) => relPath).filter((relPath) => !staysBelowTarget(relPath));
  const leftOut = withLeftOut(readLeftOut(response.leftOut), 'name', strays);
  return { ok: true, files, leftOut, unreadable: textListField(response, 'unreadable') };
}

/** Throws if the file can't be read completely. */
async function readRemoteFileBuffer(host: RemoteHost, path: string, maxBytes: number): Promise<Buffer> {
  const refusal = textFor('远端文件大小超出限制或不存在', 'The remote file is too large or does not exist');
  const pieces: Buffer[] = [];
  let offset = 0;
  let stamp: string | undefined;
  while (true) {
    const payload = { length: PIECE_BYTES, maxBytes, offset, path, refusal };
    const response = await runScript(host, REMOTE_READ_BINARY_PY, payload, 25_000);
    const piece = Buffer.from(textField(response, 'base64') ?? '', 'base64');
    const isSameVersion = stamp === undefined || stamp === response.stamp;
    if (response.ok !== true || piece.length === 0 || !isSameVersion) {
      throw new Error(
        textField(response, 'error') || textFor('读取远端文件失败', 'The remote file could not be read'),
      );
    }
    pieces.push(piece);
    offset += piece.length;
    stamp = textField(response, 'stamp');
    if (offset >= (numberField(response, 'size') ?? 0)) return Buffer.concat(pieces);
  }
}

/** Returns a failed run as an error result, in the same shape as the scripts' own errors. */
async function runScript(
  { machine, service }: RemoteHost,
  script: string,
  payload: Record<string, unknown>,
  timeoutMs: number,
): Promise<Fields> {
  const result = await service.execPythonJson(machine, script, payload, timeoutMs);
  return result.ok ? fieldsOf(result.data) : { error: result.error, isUnanswered: true };
}

function candidateOf(file: unknown): SyncCandidateFile {
  const fields = fieldsOf(file);
  return {
    absPath: textField(fields, 'absPath') ?? '',
    relPath: textField(fields, 'relPath') ?? '',
    stamp: textField(fields, 'stamp'),
    remoteDigest: textField(fields, 'digest'),
  };
}
