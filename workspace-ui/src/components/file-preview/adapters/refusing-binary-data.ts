import { FULL_ADMISSION } from '@agent-ui/file-viewer/admission/preview-admission';
import { decodeBytes, markedEncoding } from '@agent-ui/file-viewer/decoding/decode-bytes';
import type { AdapterFactory } from '@agent-ui/file-viewer/viewer-adapter';
import { isBinaryText } from '@ui-base/text/is-binary-text';

const EXAMINED_BYTES = 4096;

/** Makes a text adapter offer the download for a binary file that only has the name of a text file. */
export function refusingBinaryData(factory: AdapterFactory): AdapterFactory {
  return (context) => {
    const adapter = factory(context);
    return {
      ...adapter,
      async assess(content, facts) {
        if (isBinaryData(await content.getHeadBytes(EXAMINED_BYTES))) {
          return { mode: 'download', reason: 'corrupt-or-unsupported-text' };
        }
        return (await adapter.assess?.(content, facts)) ?? FULL_ADMISSION;
      },
    };
  };
}

const isBinaryData = (head: Uint8Array) => isBinaryText(decodeBytes(head, markedEncoding(head)));
