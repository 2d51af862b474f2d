import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { downloadResource } from '@workspace-ui/server/content';

/**
 * Returns the text as its author saved it. The server reads every file as UTF-8, which destroys any other
 * encoding, so a text with traces of that is decoded from the stored bytes.
 */
export async function restoreEncoding(
  text: string,
  client: KxClient,
  uri: string,
  options?: RequestOptions,
): Promise<string> {
  if (!isDamagedText(text)) return text;
  const file = await downloadResource(client, uri, options);
  const { decodeOtherEncoding } = await import('@agent-ui/file-viewer/decoding/decode-other-encoding');
  return decodeOtherEncoding(new Uint8Array(await file.arrayBuffer())) ?? text;
}

/** A UTF-8 text may hold these characters as well. */
export const isDamagedText = (text: string): boolean => /[\0\uFFFD]/.test(text);
