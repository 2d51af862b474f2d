import type { ImageOptions } from '../../../chat/markdown/slot-types';
import type { ResourceMap } from '../../readers/open-readers';

/** An image that came with the file is shown from its resource; any other goes through the host's options. */
export async function resolveImageSource(
  src: string,
  resources: ResourceMap,
  options: ImageOptions = {},
): Promise<string> {
  const resource = resources.get(src);
  if (resource) return resource.getObjectURL();
  const upgraded = options.forceHttps ? src.replace(/^http:\/\//, 'https://') : src;
  try {
    return (await options.processSrcBeforeLoad?.(upgraded)) || upgraded;
  } catch {
    return upgraded;
  }
}
