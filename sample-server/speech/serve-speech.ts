/*
 * Runs a local WebSocket server that picks a simulated speech service by path. Each connection
 * gets a handler with its own state, and messages go to it one by one.
 */
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { WebSocketServer } from 'ws';
import type { Origin } from '../http/serve';
import { dictate } from './dictation';
import { holdCall } from './voice-call';

export const DICTATION_PATH = '/api/v3/stream/dictation_async';
export const VOICE_PATH = '/voice';
/**
 * The WebSocket close code for a payload that does not fit its message type.
 */
const INVALID_DATA = 1007;

/** Serves dictation and voice calls. Their URLs contain a key, so they are not recorded. */
export async function serveSpeech(port = 0): Promise<Origin> {
  // Port 0 lets the system choose a free port, so the address below is read from the listening
  // server.
  const server = new WebSocketServer({ host: '127.0.0.1', port });
  await once(server, 'listening');
  server.on('connection', (socket, { url }) => {
    const take = url?.startsWith(VOICE_PATH) ? holdCall(socket) : dictate(socket);
    socket.on('message', (data) => {
      try {
        take(data as Buffer);
      } catch {
        // A corrupt packet ends its own connection, not the server.
        socket.close(INVALID_DATA);
      }
    });
  });
  return {
    address: `ws://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close: () =>
      new Promise((resolve) => {
        // Closing the server does not end open connections, which would hold up the callback.
        for (const socket of server.clients) socket.terminate();
        server.close(() => resolve());
      }),
  };
}
