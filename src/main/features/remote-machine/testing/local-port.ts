import { createServer } from 'node:net';

/** Finds a free port on 127.0.0.1. Another process may take it before we do. */
export function findFreeLocalPort(): Promise<number> {
  return new Promise((resolve, reject) => {
    const server = createServer();
    server.once('error', reject);
    server.listen(0, '127.0.0.1', () => {
      const address = server.address();
      server.close((error) => {
        if (error) reject(error);
        else if (typeof address === 'object' && address) resolve(address.port);
        else reject(new Error('无法分配本地空闲端口'));
      });
    });
  });
}
