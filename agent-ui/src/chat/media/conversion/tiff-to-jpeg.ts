import UTIF from 'utif2';
import { encodeJpeg } from './jpeg';

/** Converts the first image of a TIFF file. Logs a warning and returns nothing when that isn't possible. */
export async function tiffToJpeg(file: Blob): Promise<Blob | undefined> {
  const bytes = await file.arrayBuffer();
  const [directory] = UTIF.decode(bytes);
  if (!directory) return warn('TIFF 解析失败：未找到 IFD');
  try {
    UTIF.decodeImage(bytes, directory);
  } catch {
    // The check for pixels below reports the failure.
  }
  const width = directory.width || Number(directory.t256);
  const height = directory.height || Number(directory.t257);
  if (!directory.data?.length || !(width > 0 && height > 0)) return warn('TIFF 转换失败：无法获取像素或宽高');

  const jpeg = await encodeJpeg(new ImageData(new Uint8ClampedArray(UTIF.toRGBA8(directory)), width, height));
  if (!jpeg) return warn('TIFF 转换失败：无法获取 Canvas 上下文');
  return jpeg.size ? jpeg : warn('TIFF 转换失败：导出 JPEG 为空');
}

function warn(message: string): undefined {
  console.warn(message);
}
