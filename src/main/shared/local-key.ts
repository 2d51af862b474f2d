import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import {
  closeSync,
  copyFileSync,
  existsSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeSync,
} from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { OWNER_ONLY } from '@desktop-kit/system/json-file';
import { Logger } from '@nestjs/common';

const LOCAL_CIPHER = 'aes-256-gcm';
const LOCAL_CIPHER_PREFIX = 'local:';
const LOCAL_CIPHER_PARTS = 3;
const LOCAL_GCM_IV_BYTES = 12;
const LOCAL_GCM_TAG_BYTES = 16;
const LOCAL_KEY_BYTES = 32;

/**
 * The key that encrypts this machine's secrets. It is created on first use, stored in an owner-only file and
 * never leaves the machine.
 */
export class LocalKey {
  readonly #logger = new Logger('LocalKey');
  #bytes: Buffer | null = null;
  /** The secret that was last decrypted. Every request asks for the same API key. */
  #latest?: { record: string; secret: string };

  constructor(private readonly path: string) {}

  isAvailable(): boolean {
    return this.#load() !== null;
  }

  /** Throws if no key is available; there is no plaintext fallback. */
  encrypt(secret: string): string {
    const key = this.#load();
    if (!key) throw new Error('无法初始化本地加密密钥，已中止保存敏感凭据（禁止明文降级存储）');
    const iv = randomBytes(LOCAL_GCM_IV_BYTES);
    const cipher = createCipheriv(LOCAL_CIPHER, key, iv);
    const data = Buffer.concat([cipher.update(secret, 'utf8'), cipher.final()]);
    return (
      LOCAL_CIPHER_PREFIX + [iv, cipher.getAuthTag(), data].map((part) => part.toString('base64')).join(':')
    );
  }

  /** Returns an empty string for anything that this key did not encrypt. */
  decrypt(record: string): string {
    if (this.#latest?.record === record) return this.#latest.secret;
    const parts = record.slice(LOCAL_CIPHER_PREFIX.length).split(':');
    const key = isLocallyEncrypted(record) && parts.length === LOCAL_CIPHER_PARTS ? this.#load() : null;
    if (!key) return '';
    const [iv, tag, data] = parts.map((part) => Buffer.from(part, 'base64')) as [Buffer, Buffer, Buffer];
    try {
      const decipher = createDecipheriv(LOCAL_CIPHER, key, iv, { authTagLength: LOCAL_GCM_TAG_BYTES });
      decipher.setAuthTag(tag);
      const secret = Buffer.concat([decipher.update(data), decipher.final()]).toString('utf8');
      this.#latest = { record, secret };
      return secret;
    } catch {
      return '';
    }
  }

  #load(): Buffer | null {
    try {
      this.#bytes ??= readKey(this.path) ?? createKey(this.path);
    } catch (error) {
      this.#logger.warn(`Failed to initialize local encryption key: ${(error as Error).message}`);
    }
    return this.#bytes;
  }
}

const keys = new Map<string, LocalKey>();

/** Returns the shared key instance for a data folder. */
export function localKeyIn(folder: string): LocalKey {
  const path = join(resolve(folder), '.kx-desktop-key');
  const key = keys.get(path) ?? new LocalKey(path);
  keys.set(path, key);
  return key;
}

export function isLocallyEncrypted(record: string | undefined): boolean {
  return record?.startsWith(LOCAL_CIPHER_PREFIX) ?? false;
}

/** Returns null if there is no key yet. Throws for an unreadable file, which may hold the right key. */
function readKey(path: string): Buffer | null {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw error;
  }
  const key = Buffer.from(text.trim(), 'base64');
  return key.length === LOCAL_KEY_BYTES ? key : null;
}

function createKey(path: string): Buffer {
  const key = randomBytes(LOCAL_KEY_BYTES);
  const temporary = `${path}.${process.pid}.${Date.now()}.tmp`;
  mkdirSync(dirname(path), { recursive: true });
  try {
    const file = openSync(temporary, 'wx', OWNER_ONLY);
    try {
      writeSync(file, `${key.toString('base64')}\n`);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    // The secrets need the old key, which can perhaps be mended.
    if (existsSync(path)) copyFileSync(path, `${path}.damaged-${Date.now()}`);
    renameSync(temporary, path);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
  return key;
}
