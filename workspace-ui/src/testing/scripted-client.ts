/*
 * Runs a real client against a scripted `fetch`, so tests can choose each answer and inspect the
 * recorded requests.
 */
import { createKxClient } from '@workspace-ui/client/create-kx-client';

export interface ScriptedRequest {
  path: string;
  query: Record<string, string>;
  body: unknown;
}

/** A real client whose server is `answer`. It returns the result of a request, or a whole `Response`. */
export function scriptedClient(answer: (request: ScriptedRequest) => unknown) {
  const requests: ScriptedRequest[] = [];
  const fetch = async (url: string, init?: RequestInit) => {
    const { pathname, searchParams } = new URL(url, 'http://localhost');
    // String bodies are parsed as JSON, so a string that isn't JSON throws; other bodies are
    // recorded unchanged.
    const body = typeof init?.body === 'string' ? JSON.parse(init.body) : init?.body;
    const request = { path: pathname.replace('/api/v1', ''), query: Object.fromEntries(searchParams), body };
    // Recorded before answering, so a request whose answer throws is still listed.
    requests.push(request);
    const result = await answer(request);
    return result instanceof Response ? result : Response.json({ status: 'ok', result });
  };
  return { client: createKxClient({ fetch }), fetch, requests };
}

/**
 * The code doubles as the message.
 */
export const refusal = (status: number, code: string, details?: unknown): Response =>
  Response.json({ status: 'error', error: { code, message: code, details } }, { status });
