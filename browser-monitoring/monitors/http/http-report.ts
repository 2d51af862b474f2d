import type { Client } from '../../core/client-types';
import type { Fields } from '../../core/events';
import { quietly } from '../../core/failures';
import { pageSnapshot } from '../../core/page-snapshot';
import { RESOURCE_TIMING } from '../../subjects/page-subjects';
import { listen } from '../../subjects/subject-plugin';

type HeaderRecord = Record<string, string>;

export type HttpPayload = {
  api: 'xhr' | 'fetch';
  request: { url: string; method: string; headers?: HeaderRecord; timestamp: number; body?: string };
  response: {
    status: number;
    is_custom_error: boolean;
    timestamp: number;
    headers?: HeaderRecord;
    body?: string;
    timing?: unknown;
  };
  duration: number;
  extra?: Fields;
};

export interface HttpMonitorOptions {
  /** Wraps the page-wide facility. */
  autoWrap: boolean;
  ignoreUrls: (string | RegExp)[];
  collectBodyOnError: boolean;
  /** Returns a description when the application counts the response as a failure. */
  extraExtractor?(responseBody: unknown, payload: HttpPayload, requestBody?: string): Fields | undefined;
  /** Returns the address to report in place of the real one. */
  extractUrl?(url: string): string | undefined;
  trace?: true | { sampleRate?: number; origins?: (string | RegExp)[] };
}

export const HTTP_DEFAULTS: HttpMonitorOptions = {
  autoWrap: true,
  ignoreUrls: [],
  collectBodyOnError: false,
};

const SECRET_NAME = /cookie|auth|jwt|token|key|ticket|secret|credential|session|password/i;
const SECRET_VALUE = /bearer|session/i;

export function matchesAny(url: string, patterns: (string | RegExp)[]): boolean {
  return patterns.some((pattern) =>
    typeof pattern === 'string'
      ? url.toLowerCase().includes(pattern.toLowerCase())
      : new RegExp(pattern.source, 'i').test(url),
  );
}

/** Returns the headers that don't look like secrets, with names in lower case. */
export function publicHeaders(headers: Iterable<string[]>): HeaderRecord {
  const kept = [...headers].filter(
    ([name, value]) => name && value && !SECRET_NAME.test(name) && !SECRET_VALUE.test(value),
  );
  return Object.fromEntries(kept.map(([name = '', value = '']) => [name.toLowerCase(), value]));
}

/** Decides once whether this page is traced. The returned function gives a request's `traceparent`, if it gets one. */
export function createTracer({ trace }: HttpMonitorOptions): (url: string) => string | undefined {
  const { sampleRate = 1, origins = [] } = typeof trace === 'object' ? trace : {};
  const isTraced = Math.random() < sampleRate;
  return (url) =>
    isTraced && matchesAny(url, origins) ? `03-${randomHex(16)}-${randomHex(8)}-01` : undefined;
}

/**
 * Call when a request starts, and call the result when it has ended. The report then waits `waitMs` for the
 * request's timing entry.
 */
export function beginHttpReport(client: Client, options: HttpMonitorOptions, url: string, waitMs: number) {
  const overrides = { ...pageSnapshot(client), view_id: client.config()?.viewId };
  const names = [url];
  let timing: PerformanceEntry | undefined;
  const stopListening = listen(client, RESOURCE_TIMING, (entry) => {
    if (names.includes(entry.name)) timing ??= entry;
  });

  return (payload: HttpPayload, responseUrl = url): void => {
    names.push(responseUrl);
    setTimeout(() => {
      stopListening();
      payload.response.timing = timing?.toJSON();
      const reportedUrl = quietly(() => options.extractUrl?.(url));
      if (reportedUrl) {
        payload.request.url = reportedUrl;
        payload.extra = { ...payload.extra, original_url: url };
      }
      client.report({ ev_type: 'http', payload, overrides });
    }, waitMs);
  };
}

/** Records the application's verdict on a response in the payload. Returns true for a failure. */
export function applyExtractor(
  options: HttpMonitorOptions,
  payload: HttpPayload,
  responseBody: unknown,
  requestBody?: string,
): boolean {
  const verdict = quietly(() => options.extraExtractor?.(responseBody, payload, requestBody));
  if (!verdict) return false;
  payload.extra = verdict;
  payload.response.is_custom_error = true;
  return true;
}

export const bodyText = (body: unknown): string | undefined => (body ? String(body) : undefined);

const randomHex = (bytes: number) =>
  Array.from(crypto.getRandomValues(new Uint8Array(bytes)), (byte) =>
    byte.toString(16).padStart(2, '0'),
  ).join('');
