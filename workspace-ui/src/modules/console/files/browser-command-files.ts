/*
 * Implements `CommandFiles` with a temporary file input that lives only as long as its dialog, and
 * with the shared blob download.
 */
import { saveBlob } from '@ui-base/files/save-blob';
import { CommandError } from '../grammar/command-error';
import type { CommandFiles } from './command-context';

/** Uses the page's file dialog and its downloads. */
export const browserCommandFiles: CommandFiles = {
  download: saveBlob,

  async pickFile({ accept = '', signal }) {
    // A signal that is already aborted fires no more `abort` events, so the promise below would
    // miss it.
    signal.throwIfAborted();
    const input = Object.assign(document.createElement('input'), { type: 'file', accept, hidden: true });
    const listeners = new AbortController();
    document.body.append(input);
    try {
      return await new Promise<File | undefined>((resolve, reject) => {
        input.addEventListener('change', () => resolve(input.files?.[0]));
        input.addEventListener('cancel', () => resolve(undefined));
        signal.addEventListener('abort', () => reject(new CommandError('cancelled')), {
          signal: listeners.signal,
        });
        input.click();
      });
    } finally {
      // Runs on every outcome, so a long-lived signal doesn't keep a listener for each dialog.
      listeners.abort();
      input.remove();
    }
  },
};
