import { decodeUriSegment } from '@ui-base/resource-uri/halvet-uri';
import type { ImageOptions } from '../../../chat/markdown/slot-types';
import type { ResourceMap } from '../../readers/open-readers';

/** An image that came with the file is shown from its resource; any other goes through the host's options. */
export async function resolveImageSource(
  src: string,
  resources: ResourceMap,
  options: ImageOptions = {},
): Promise<string> {
  // The renderer percent-encodes addresses.
  const resource = resources.get(src) ?? resources.get(decodeUriSegment(src));
  if (resource) return resource.getObjectURL();
  const upgraded = options.forceHttps ? src.replace(/^http:\/\//, 'https://') : src;
  try {
    return (await options.processSrcBeforeLoad?.(upgraded)) || upgraded;
  } catch {
    return upgraded;
  }
}
