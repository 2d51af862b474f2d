import type { Response } from 'undici';
import { failureReason } from './http-client';
import { textFor } from './interface-language';

const MEGABYTE = 1024 * 1024;

/** The limit for JSON that the main process parses, which can take 25 times its size. */
export const MAX_JSON_BYTES = 32 * MEGABYTE;

/** Yields each chunk as it arrives. Leaving the loop cancels the body. */
export async function* chunksOf(response: Response): AsyncGenerator<Uint8Array> {
  try {
    yield* response.body ?? [];
  } catch (error) {
    throw failureReason(error);
  }
}

/** Throws once the body is longer than `maxBytes`. A small compressed response can unpack to gigabytes. */
export async function readWhole(response: Response, maxBytes: number): Promise<Buffer> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of chunksOf(response)) {
    size += chunk.length;
    if (size > maxBytes) {
      const limit = `${maxBytes / MEGABYTE} MB`;
      throw new Error(
        textFor(
          `响应超过 ${limit}，已停止读取`,
          `The response is larger than ${limit} and was not read to its end`,
        ),
      );
    }
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

/** Like `readWhole`, decoded as by `response.text()`. */
export async function readText(response: Response, maxBytes = MAX_JSON_BYTES): Promise<string> {
  return new TextDecoder().decode(await readWhole(response, maxBytes));
}
