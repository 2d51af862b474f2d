import { readFile } from 'node:fs/promises';
import { Pool } from 'undici';

/** One session's requests, which follow each other. */
export type RequestChain = { method: string; path: string; body: string }[];

export interface BareRequests {
  origin: string;
  headers: Record<string, string>;
  chains: RequestChain[];
  concurrency: number;
}

/** Prints the milliseconds that the requests in a file take, sent without any of our code. */
const { origin, headers, chains, concurrency }: BareRequests = JSON.parse(
  await readFile(process.argv[2]!, 'utf8'),
);
const pool = new Pool(origin);
const waiting = chains.values();
const started = performance.now();
await Promise.all(
  Array.from({ length: concurrency }, async () => {
    for (const chain of waiting) {
      for (const { method, path, body } of chain) {
        const response = await pool.request({
          method: method as 'GET' | 'POST',
          path,
          headers,
          body: body || undefined,
        });
        await response.body.json();
      }
    }
  }),
);
console.log(performance.now() - started);
await pool.close();
