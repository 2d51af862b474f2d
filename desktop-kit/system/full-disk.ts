import { textFor } from '../services/interface-language';

/** Returns an error that names the folder if the disk was full, and any other error as it is. */
export function explainFullDisk(error: unknown, folder: string): unknown {
  if ((error as NodeJS.ErrnoException).code !== 'ENOSPC') return error;
  const message = textFor(
    `磁盘已满，无法写入 ${folder}`,
    `The disk is full: nothing can be saved in ${folder}`,
  );
  return new Error(message, { cause: error });
}
