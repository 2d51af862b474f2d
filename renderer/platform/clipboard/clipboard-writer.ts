import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import { copyWithTextArea } from '@ui-base/copying/copy-text';

type ClipboardWriter = (text: string) => Promise<unknown>;

/** A writer that tries one way after the other and, when none works, fails as the last one did. */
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

// Taken before `installClipboardBridge` puts the writer itself in this place.
const ownWrite = navigator.clipboard?.writeText.bind(navigator.clipboard);

/** The interface's one way to the clipboard. */
export const writeClipboardText = createClipboardWriter([
  DesktopApi.clipboard.writeText,
  ...(ownWrite ? [ownWrite] : []),
  async (text) => copyWithTextArea(text),
]);

/** Leads what ready-made components copy through the same writer. */
export function installClipboardBridge(): void {
  if (!window.desktop || !navigator.clipboard) return;
  const writeText = (text: unknown) => writeClipboardText(String(text));
  Object.defineProperty(navigator.clipboard, 'writeText', {
    value: writeText,
    configurable: true,
    writable: true,
  });
}
