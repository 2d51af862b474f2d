import { textOrNothing } from '@ui-base/records/plain-object';
import {
  childDirectoryUri,
  type DirectoryCheckCode,
  DirectoryCheckError,
} from '@ui-base/resource-uri/child-directory';
import { isAbortedRequest } from '@workspace-ui/client/aborted-request';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { isKxClientError } from '@workspace-ui/client/kx-client-error';
import { readStat } from '@workspace-ui/server/files';
import { compileCardLabels } from './compile-card-labels';
import { isWritableParentCandidate, normalizeHalvetUri } from './compile-uri-rules';
import type { InteractionTexts } from './interaction-texts';

export interface StatRecord {
  /** As the server spells it. */
  uri: string;
  isDirectory: boolean;
  /** In lower case. Empty when the server reports none. */
  access: string;
}

/** What is known about the user's right to write into a directory. */
export interface DirectoryPermission {
  uri: string;
  checking: boolean;
  /** Present once the check has an answer. */
  info?: { canWrite: boolean };
  error?: unknown;
}

export async function statHalvetUri(
  client: KxClient,
  uri: string,
  options?: RequestOptions,
): Promise<StatRecord | undefined> {
  const stat = await readStat(client, uri, options);
  const isDirectory = stat.isDir ?? stat.is_dir;
  if (typeof isDirectory !== 'boolean') return undefined;
  const access = textOrNothing(stat.access)?.toLowerCase() ?? '';
  return { uri: normalizeHalvetUri(textOrNothing(stat.uri) ?? '') ?? uri, isDirectory, access };
}

/** Returns the server's URI of a directory in which the user may create a compile target, else nothing. */
export async function resolveWritableDirectory(
  client: KxClient,
  uri: string,
  options?: RequestOptions,
): Promise<string | undefined> {
  const record = isWritableParentCandidate(uri) ? await statHalvetUri(client, uri, options) : undefined;
  const isWritable = record?.isDirectory && ['write', 'manage'].includes(record.access);
  return isWritable && isWritableParentCandidate(record.uri) ? record.uri : undefined;
}

/** Creates a directory and returns its URI. Pass a failure to `directoryCheckMessage` for the user's text. */
export async function createChildDirectory(
  client: KxClient,
  parentUri: string,
  name: string,
  options?: RequestOptions,
): Promise<string> {
  try {
    const parent = await resolveWritableDirectory(client, parentUri, options);
    if (!parent) throw new DirectoryCheckError('directoryNotWritable');
    const uri = normalizeHalvetUri(childDirectoryUri(parent, name));
    if (!uri) throw new DirectoryCheckError('directoryNameInvalid');
    await client.request({ method: 'POST', path: ApiPaths.fsMkdir, body: { uri }, options });
    return uri;
  } catch (error) {
    throw error instanceof DirectoryCheckError || isAbortedRequest(error, options?.signal)
      ? error
      : explainRefusal(error);
  }
}

export function directoryCheckMessage(
  error: unknown,
  labels: InteractionTexts,
  fallback: DirectoryCheckCode | 'directoryCreateFailed' | 'submitFailed' = 'directoryCheckFailed',
): string {
  if (error instanceof DirectoryCheckError) return labels[error.code];
  return (error instanceof Error ? error.message : textOrNothing(error)) || labels[fallback];
}

/** Returns the host's record if it describes `uri`. Until it does, the directory counts as being checked. */
export function directoryCheckState(uri: string, permission?: DirectoryPermission): DirectoryPermission {
  return permission?.uri === uri ? permission : { uri, checking: uri !== '' && permission !== undefined };
}

export const isAccessRefusal = (error: unknown): boolean =>
  isKxClientError(error) &&
  (error.statusCode === 401 || error.statusCode === 403 || error.code === 'PERMISSION_DENIED');

function explainRefusal(cause: unknown): Error {
  const { statusCode, code } = isKxClientError(cause) ? cause : { statusCode: undefined, code: undefined };
  if (statusCode === 409 || code === 'CONFLICT' || code === 'ALREADY_EXISTS') {
    return new Error(compileCardLabels().createDirectoryExists, { cause });
  }
  if (isAccessRefusal(cause)) {
    return Object.assign(new DirectoryCheckError('directoryNotWritable'), { cause });
  }
  return new Error(compileCardLabels().createDirectoryFailed, { cause });
}
