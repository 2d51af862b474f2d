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
import { readStat } from '@workspace-ui/components/resources/resource-requests';
import { compileCardLabels } from './compile-card-labels';
import { isWritableParentCandidate, normalizeHalvetUri } from './compile-uri-rules';

export interface StatRecord {
  /** As the server spells it. */
  uri: string;
  isDirectory: boolean;
  /** In lower case. Empty when the server reports none. */
  access: string;
}

export interface DirectoryCheckState {
  uri?: string;
  checking: boolean;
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
  labels: Record<DirectoryCheckCode, string>,
  fallback: DirectoryCheckCode = 'directoryCheckFailed',
): string {
  if (error instanceof DirectoryCheckError) return labels[error.code];
  return (error instanceof Error ? error.message : textOrNothing(error)) || labels[fallback];
}

/** The first directory is taken as it comes. Every later choice starts a check. */
export function directoryCheckState(
  uri: string | undefined,
  previous?: DirectoryCheckState,
): DirectoryCheckState {
  if (previous && previous.uri === uri) return previous;
  return { uri, checking: Boolean(uri) && previous !== undefined };
}

function explainRefusal(cause: unknown): Error {
  const { statusCode, code } = isKxClientError(cause) ? cause : { statusCode: undefined, code: undefined };
  if (statusCode === 409 || code === 'CONFLICT' || code === 'ALREADY_EXISTS') {
    return new Error(compileCardLabels().createDirectoryExists, { cause });
  }
  if (statusCode === 401 || statusCode === 403 || code === 'PERMISSION_DENIED') {
    return Object.assign(new DirectoryCheckError('directoryNotWritable'), { cause });
  }
  return new Error(compileCardLabels().createDirectoryFailed, { cause });
}
