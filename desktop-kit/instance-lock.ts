import { createHash } from 'node:crypto';
import { rmSync, statSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export interface InstanceLock {
  release(): void;
}

// The longest path that a Unix socket may have.
const MAX_SOCKET_PATH_BYTES = 100;

/**
 * Takes the single-instance lock for a data folder. If another instance holds it, notifies that instance and
 * returns null. A socket left by a killed process refuses connections and is replaced.
 */
export async function lockInstance(folder: string, onSecondStart: () => void): Promise<InstanceLock | null> {
  const path = socketPath(folder);
  for (;;) {
    const lock = await listen(path, onSecondStart);
    if (lock) return lock;
    const found = timeOf(path);
    if (await isAnswered(path)) return null;
    // Check the time first: of two instances starting at once, one could remove the other's new socket.
    if (timeOf(path) === found) rmSync(path, { force: true });
  }
}

function timeOf(path: string): number | undefined {
  try {
    return statSync(path).mtimeMs;
  } catch {
    return undefined;
  }
}

function listen(path: string, onSecondStart: () => void): Promise<InstanceLock | null> {
  return new Promise((resolve, reject) => {
    const server = createServer((other) => {
      other.on('error', () => {}).end();
      onSecondStart();
    });
    server.once('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? resolve(null) : reject(error),
    );
    server.listen(path, () => resolve({ release: () => server.close() }));
    server.unref();
  });
}

function isAnswered(path: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(path, () => socket.end());
    socket.once('error', () => resolve(false));
    socket.once('close', () => resolve(true));
  });
}

function socketPath(folder: string): string {
  const name = createHash('sha256').update(folder).digest('hex').slice(0, 16);
  if (process.platform === 'win32') return `\\\\.\\pipe\\quorindale-${name}`;
  const path = join(folder, 'instance.sock');
  return Buffer.byteLength(path) <= MAX_SOCKET_PATH_BYTES ? path : join(tmpdir(), `quorindale-${name}.sock`);
}
