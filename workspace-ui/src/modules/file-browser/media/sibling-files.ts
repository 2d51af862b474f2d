import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { parentHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { withSignal } from '@workspace-ui/client/request-options';
import type { GalleryImage } from '@workspace-ui/components/file-preview/model/preview-media';
import { downloadResource } from '@workspace-ui/server/content';
import { walkDirectory } from '@workspace-ui/server/directory-pages';
import { isImageName } from '@workspace-ui/server/file-types';

/** Returns the readable files in the directory of `uri`, sorted by name so that img2 comes before img10. */
export async function listSiblingFiles(
  client: KxClient,
  uri: string,
  options?: RequestOptions,
): Promise<string[]> {
  const directory = parentHalvetUri(uri);
  if (!directory) return [];
  const files: string[] = [];
  for await (const entries of walkDirectory(client, directory, options)) {
    const readable = entries.filter(
      ({ isDir, access }) => !isDir && access !== 'denied' && access !== 'container',
    );
    files.push(...readable.map((entry) => entry.uri));
  }
  const { compare } = new Intl.Collator(undefined, { numeric: true });
  return files.sort((a, b) => compare(uriDisplayName(a), uriDisplayName(b)));
}

export async function listSiblingImages(
  client: KxClient,
  uri: string,
  options: RequestOptions | undefined,
  signal: AbortSignal,
): Promise<GalleryImage[]> {
  const files = await listSiblingFiles(client, uri, withSignal(options, signal));
  return files.filter(isImageName).map((key) => ({
    key,
    name: uriDisplayName(key),
    load: (loadSignal) => downloadResource(client, key, withSignal(options, loadSignal)),
  }));
}
