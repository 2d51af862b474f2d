import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { CookieJarStore } from '@desktop-kit/services/session';
import { inTurn, OWNER_ONLY, replaceFile } from '@desktop-kit/system/json-file';
import { localKeyIn } from '@main/shared/local-key';

/** The sessions of the signed-in accounts, one encrypted file each. Without a key nothing is written. */
export class CookieJarFiles implements CookieJarStore {
  readonly #folder: string;
  readonly #key;

  constructor(credentialsFile: string) {
    this.#folder = join(dirname(credentialsFile), 'sessions');
    this.#key = localKeyIn(dirname(credentialsFile));
  }

  async load(partition: string): Promise<string | null> {
    const record = await readFile(this.#path(partition), 'utf8').catch(() => '');
    return this.#key.decrypt(record) || null;
  }

  async save(partition: string, text: string): Promise<void> {
    if (!this.#key.isAvailable()) return;
    const path = this.#path(partition);
    const record = this.#key.encrypt(text);
    await inTurn(path, () => replaceFile(path, record, { mode: OWNER_ONLY }));
  }

  /** Partition names hold characters that some systems refuse in file names. */
  #path(partition: string): string {
    return join(this.#folder, `${encodeURIComponent(partition)}.cookies`);
  }
}
