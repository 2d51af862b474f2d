import { isRefusal, readEnvelope, type ServerEnvelope } from '@shared/server-envelope';
import { uriDisplayName } from '@ui-base/resource-uri/display-uri';

/** Whether a page of HTML, such as a proxy's sign-in page, came in place of the file `uri`. */
export function isPageInPlaceOf(uri: string, response: Response): boolean {
  const isPage = /^text\/html\b/i.test(response.headers.get('content-type') ?? '');
  return isPage && !/\.[sx]?html?$/i.test(uriDisplayName(uri));
}

/**
 * Returns the error envelope that the server sent with status 200 in place of the file `uri`, if it did.
 * The content of a JSON file is never taken for one.
 */
export async function refusalInDownload(
  uri: string,
  response: Response,
  blob: Blob,
): Promise<ServerEnvelope | undefined> {
  const isJson = /\bjson\b/i.test(response.headers.get('content-type') ?? '');
  if (!isJson || /\.jsonl?$/i.test(uriDisplayName(uri))) return undefined;
  const envelope = readEnvelope(response.status, await blob.text());
  return isRefusal(envelope.body) && (envelope.code || envelope.message) ? envelope : undefined;
}
