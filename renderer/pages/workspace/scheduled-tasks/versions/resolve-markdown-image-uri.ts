import { resolveMarkdownLinkTarget } from '@agent-ui/file-viewer/viewers/context-markdown/resolve-markdown-link-target';
import { parentHalvetUri, ROOT_URI } from '@ui-base/resource-uri/halvet-uri';

/** Returns the `halvet://` URI of an image in the document at `markdownUri`, or nothing for an external image. */
export function resolveMarkdownImageUri(destination: string, markdownUri: string): string | undefined {
  const path = destination.trim().replace(/[?#].*/s, '');
  if (!markdownUri || !/^\/(?!\/)/.test(path)) return resolveMarkdownLinkTarget(path, markdownUri);

  // An absolute path starts at the URI's host, which is its first directory.
  const [host] = (parentHalvetUri(markdownUri) ?? ROOT_URI).slice(ROOT_URI.length).split('/');
  return resolveMarkdownLinkTarget(`.${path}`, `${ROOT_URI}${host}/document`);
}
