/*
 * Checks untyped clipboard input and returns it as a string, or throws INVALID_ARGUMENT.
 */
import { IpcException } from '@desktop-kit/ipc/controller';
import { fieldsOf } from '@shared/untyped-input';

/** In UTF-16 code units. */
const MAX_TEXT_LENGTH = 10 * 1024 * 1024;

export function parseWriteClipboardTextInput(input: unknown): string {
  return checkClipboardText(fieldsOf(input).text);
}

export function checkClipboardText(text: unknown): string {
  if (typeof text !== 'string') throw new IpcException('INVALID_ARGUMENT', 'text must be a string');
  // Exactly 10,485,760 units still pass, and one more is refused. The empty string is valid too.
  if (text.length > MAX_TEXT_LENGTH) {
    throw new IpcException('INVALID_ARGUMENT', 'Clipboard text exceeds maximum allowed size');
  }
  return text;
}
