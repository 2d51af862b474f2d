/*
 * Requests a response as a blob, checks it and hands it to the download of the context, under a
 * name taken from the typed path.
 */
import { isCompleteZip } from '@ui-base/resource-uri/is-complete-zip';
import type { ApiRequest } from '@workspace-ui/client/kx-client';
import { CommandError } from '../grammar/command-error';
import { type CommandContext, PACK_EXTENSION } from './command-context';

/** Saves a response under the last segment of `localPath`. A pack is saved only if it is complete. */
export async function downloadToFile(
  context: CommandContext,
  request: ApiRequest,
  localPath: string,
  extension = '',
): Promise<{ filename: string }> {
  const name = localPath.split(/[/\\]/).at(-1) ?? '';
  // Checked before the request, so a path such as `out/` fails without loading anything.
  if (['', '.', '..'].includes(name)) throw new CommandError('invalidArgument', localPath);
  // `notes` becomes `notes.kxpack` for a pack. The default empty extension matches every name and
  // adds nothing.
  const filename = name.endsWith(extension) ? name : name + extension;

  const blob = (await context.request({ ...request, responseType: 'blob' })) as Blob;
  if (extension === PACK_EXTENSION && !(await isCompleteZip(blob)))
    throw new CommandError('invalidKxpackDownload');
  // The command may have been cancelled during the steps above, and then nothing must be saved.
  context.signal.throwIfAborted();
  await context.files.download(blob, filename);
  return { filename };
}
