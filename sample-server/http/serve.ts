import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type Answer, writeAnswer } from './answer';
import { type Call, readCall } from './call';
import { Refusal } from './refusal';
import { type Area, answerCall } from './route';

/** Middleware that runs before the routes. It may inspect a call, delay it or respond instead. */
export type Front = (call: Call, goOn: (call: Call) => Promise<Answer>) => Promise<Answer>;

export interface Origin {
  address: string;
  close(): Promise<void>;
}

/** Listens on loopback and routes each request to the first area whose prefix matches. */
export async function serve(
  areas: Area[],
  port = 0,
  front: Front = (call, goOn) => goOn(call),
): Promise<Origin> {
  const server = createServer(async (request, response) => {
    const left = new AbortController();
    const ended = new Promise<{ status: number; complete: boolean }>((resolve) => {
      response.on('close', () => {
        left.abort();
        resolve({ status: response.statusCode, complete: response.writableFinished });
      });
    });
    try {
      const call = await readCall(request, { signal: left.signal, ended });
      // The last area of every origin has no prefix, so one always matches.
      const area = areas.find(({ prefix }) => call.path === prefix || call.path.startsWith(`${prefix}/`))!;
      const answer = await front(call, (changed) => answerCall(area, changed)).catch((error) => {
        if (left.signal.aborted || error instanceof ConnectionCut) throw error;
        return area.refuse(error instanceof Refusal ? error : unexpected(error));
      });
      await writeAnswer(response, answer);
    } catch {
      response.destroy();
    }
  });
  // A reply may be silent for minutes, and an upload may take longer than the default allows.
  server.requestTimeout = 0;
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}

/** Thrown to drop a connection without a response. */
export class ConnectionCut extends Error {}

function unexpected(error: unknown): Refusal {
  console.error(error);
  return new Refusal(500, 'INTERNAL', error instanceof Error ? error.message : String(error));
}
