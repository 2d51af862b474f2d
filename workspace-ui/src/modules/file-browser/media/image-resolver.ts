import { decodeUriSegment, ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { downloadResource } from '@workspace-ui/server/content';
import { isImageName } from '@workspace-ui/server/file-types';

const DISPLAYABLE = /^(?:https?:|data:image\/|blob:|\/\/)/i;

/** Returns a function that turns the source of a markdown image into a displayable one. Each is downloaded once. */
export function createImageResolver(
  client: KxClient,
  baseUri: string,
  baseIsDirectory: boolean,
  options?: RequestOptions,
): (source: string) => Promise<string> {
  const base = baseIsDirectory ? baseUri.replace(/\/?$/, '/') : baseUri;
  const downloads = new Map<string, Promise<string>>();
  return async (source) => {
    if (DISPLAYABLE.test(source)) return source;
    const uri = resolveImageUri(source, base);
    if (!uri || !isImageName(uri)) throw new Error('Unsupported image source');
    const download = downloads.get(uri) ?? downloadImageDataUrl(client, uri, options);
    downloads.set(uri, download);
    // Forget a failed download, so that the next request tries again.
    download.catch(() => downloads.delete(uri));
    return download;
  };
}

export async function downloadImageDataUrl(
  client: KxClient,
  uri: string,
  options?: RequestOptions,
): Promise<string> {
  const image = await downloadResource(client, uri, options);
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () =>
      typeof reader.result === 'string' ? resolve(reader.result) : reject(new Error('Invalid image data'));
    reader.onerror = () => reject(new Error(reader.error?.message || 'Could not read image'));
    reader.readAsDataURL(image);
  });
}

function resolveImageUri(source: string, base: string): string | undefined {
  const [namespace, ...segments] = base.slice(ROOT_URI.length).split('/');
  const encodedBase = ROOT_URI + [namespace, ...segments.map(encodeURIComponent)].join('/');
  if (!URL.canParse(source, encodedBase)) return undefined;
  const { protocol, host, pathname } = new URL(source, encodedBase);
  return protocol === 'halvet:'
    ? ROOT_URI + host + pathname.split('/').map(decodeUriSegment).join('/')
    : undefined;
}
