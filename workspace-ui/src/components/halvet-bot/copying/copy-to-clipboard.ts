import { copyText, copyWithTextArea } from '@ui-base/copying/copy-text';

export type CopyHandler = (text: string) => unknown;

/** Resolves to whether the text was copied. Falls back to the copy command if the clipboard refuses it. */
async function copyTextToClipboard(text: string): Promise<boolean> {
  try {
    await copyText(text).catch(() => copyWithTextArea(text));
    return true;
  } catch {
    return false;
  }
}

/** Copies through the host's handler if there is one. Rejects if that handler does. */
export async function copyThrough(onCopy: CopyHandler | undefined, text: string): Promise<boolean> {
  if (!onCopy) return copyTextToClipboard(text);
  await onCopy(text);
  return true;
}
