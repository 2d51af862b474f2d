import type { PlainObject } from '@ui-base/records/plain-object';
import { HOME_ALIAS_URI, trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { isKxClientError } from '@workspace-ui/client/kx-client-error';
import { readStat } from '@workspace-ui/server/files';

/** Returns the user's root when the identity itself says what it is. */
export function knownHomeOf(userId: RequestOptions['userId']): string | undefined {
  const isSegment = typeof userId === 'string' && userId !== '' && !userId.includes('/');
  return isSegment ? `halvet://user/${userId}` : undefined;
}

/** Asks the server what the home alias stands for. Returns nothing when the server has no alias or won't say. */
export async function resolveHomeUri(client: KxClient, options: RequestOptions): Promise<string | undefined> {
  let stat: PlainObject;
  try {
    stat = await readStat(client, HOME_ALIAS_URI, options);
  } catch (error) {
    options.signal?.throwIfAborted();
    if (isUnsupportedAlias(error)) return undefined;
    throw error;
  }
  options.signal?.throwIfAborted();
  const { isDir, uri } = stat;
  if (isDir !== true || typeof uri !== 'string') throw new Error('Invalid home directory stat');
  const home = trimResourceUri(uri);
  if (home === HOME_ALIAS_URI) return undefined;
  if (!/^halvet:\/\/user\/[^/]+$/.test(home)) throw new Error('Invalid canonical home URI');
  return home;
}

function isUnsupportedAlias(error: unknown): boolean {
  if (!isKxClientError(error)) return false;
  if (error.statusCode === 400) return error.code === 'UNSUPPORTED_URI';
  return error.statusCode === 501 && (error.code === 'UNIMPLEMENTED' || error.code === 'HTTP_501');
}
