/*
 * Gets a file from the user, through the host's own chooser or the file dialog, and uploads it for
 * a command that needs its id. Each way to end up without a usable file or id throws its own
 * `CommandError`, so callers never handle an empty value.
 */
import { hasZipMagic, isPackFileName } from '@ui-base/resource-uri/pack-file';
import { uploadTempFile } from '@workspace-ui/server/imports';
import { CommandError } from '../grammar/command-error';
import { type CommandContext, PACK_EXTENSION } from './command-context';

export async function pickCommandFile(
  { files, signal }: CommandContext,
  name: string,
  accept?: string,
): Promise<File> {
  const file = await files.pickFile({ name, accept, signal });
  // Comes before the check for a file, so a cancelled command isn't reported as a missing choice.
  signal.throwIfAborted();
  if (!file) throw new CommandError('noFileChosen');
  return file;
}

/** Asks the user for a file, uploads it and returns its `temp_file_id`. */
export async function uploadPickedFile(
  context: CommandContext,
  name: string,
  accept?: string,
  importTarget?: string,
): Promise<string> {
  const file =
    importTarget && context.choosePackFile
      ? await context.choosePackFile(importTarget, context.signal)
      : await pickCommandFile(context, name, accept);
  if (!file) throw new CommandError('noFileChosen');
  // The name is tested first, so the content is read only for files with a fitting name.
  if (accept === PACK_EXTENSION && !(isPackFileName(file.name) && (await hasZipMagic(file)))) {
    throw new CommandError('invalidKxpack');
  }
  const id = await uploadTempFile(context, file);
  if (!id) throw new CommandError('missingUploadId');
  return id;
}
