import { textFor } from '@desktop-kit/services/interface-language';
import { FileChangedError, replaceFile } from '@desktop-kit/system/json-file';
import { isGarbled, readTextFileIfPresent } from '@desktop-kit/system/regular-file';
import { runSerially } from '@desktop-kit/system/run-serially';
import type { RemoteMachine } from '@shared/machines';
import type { RemoteMachineService } from '../../remote-machine/remote-machine.service';

interface SharedText {
  /** Null for a missing file. */
  text: string | null;
  /** The file isn't UTF-8, so writing its text back would damage it. */
  isGarbled: boolean;
}

/** A text file that other programs change too, on this machine or over SSH. */
export interface SharedFile {
  /** Distinguishes it from the same path on other machines. */
  key: string;
  path: string;
  /** Throws if the file exists but can't be read. */
  read(): Promise<SharedText>;
  /**
   * Replaces the text `old` and returns the path as resolved on that machine. Throws `FileChangedError` if the
   * file has another text by now.
   */
  replace(old: string | null, text: string): Promise<string>;
}

// An agent may write its configuration several times a second, but not for long.
const MAX_ATTEMPTS = 10;

/** `mode` replaces the file's own permissions. */
export function localSharedFile(path: string, mode?: number): SharedFile {
  return {
    key: path,
    path,
    async read() {
      const text = await readTextFileIfPresent(path);
      return { text, isGarbled: text !== null && (await isGarbled(path, text)) };
    },
    async replace(old, text) {
      await replaceFile(path, text, { mode, basedOn: old });
      return path;
    },
  };
}

export function remoteSharedFile(
  path: string,
  machine: RemoteMachine,
  machines: Pick<RemoteMachineService, 'readRemoteFile' | 'writeRemoteFile'>,
): SharedFile {
  return {
    key: `${machine.id}:${path}`,
    path,
    async read() {
      const response = await machines.readRemoteFile(machine, path);
      if (response.ok) return { text: response.content, isGarbled: response.isGarbled === true };
      if (response.isMissing) return { text: null, isGarbled: false };
      throw new Error(response.error);
    },
    async replace(old, text) {
      const written = await machines.writeRemoteFile(machine, path, text, { basedOn: old });
      if (written.ok) return written.path;
      throw written.isChanged ? new FileChangedError(path) : new Error(written.error);
    },
  };
}

/**
 * Replaces a file's text by what `change` makes of it, and starts again if another program has written
 * meanwhile. Returns the file's path, or undefined if `change` returns nothing and the file stays as it is.
 */
export function editSharedFile(
  file: SharedFile,
  change: (text: string | null) => string | undefined,
): Promise<string | undefined> {
  return runSerially(`shared file ${file.key}`, async () => {
    for (let attempt = 1; ; attempt++) {
      const { text: old, isGarbled: isDamaged } = await file.read();
      const text = change(old);
      if (text === undefined) return undefined;
      if (text === old) return file.path;
      if (isDamaged) throw new Error(textFor('文件不是 UTF-8 编码', "the file isn't encoded in UTF-8"));
      try {
        return await file.replace(old, text);
      } catch (error) {
        if (!(error instanceof FileChangedError) || attempt === MAX_ATTEMPTS) throw error;
      }
    }
  });
}
