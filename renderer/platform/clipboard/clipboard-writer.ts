import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import { copyWithTextArea } from '@ui-base/copying/copy-text';

type ClipboardWriter = (text: string) => Promise<unknown>;

/** Creates a writer that tries each method in order, and throws the last error if all fail. */
export function createClipboardWriter(ways: ClipboardWriter[]): (text: string) => Promise<void> {
  return async (text) => {
    let failure: unknown;
    for (const write of ways) {
      try {
        await write(text);
        return;
      } catch (error) {
        failure = error;
      }
    }
    throw failure instanceof Error ? failure : new Error('Failed to write text to clipboard');
  };
}

// Capture the original before `installClipboardBridge` replaces it.
const ownWrite = navigator.clipboard?.writeText.bind(navigator.clipboard);

/** Writes to the clipboard. The whole interface uses this function. */
export const writeClipboardText = createClipboardWriter([
  DesktopApi.clipboard.writeText,
  ...(ownWrite ? [ownWrite] : []),
  async (text) => copyWithTextArea(text),
]);

/** Routes the copies of third-party components through the same writer. */
export function installClipboardBridge(): void {
  if (!window.desktop || !navigator.clipboard) return;
  const writeText = (text: unknown) => writeClipboardText(String(text));
  Object.defineProperty(navigator.clipboard, 'writeText', {
    value: writeText,
    configurable: true,
    writable: true,
  });
}
