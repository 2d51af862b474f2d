import { isKxClientError } from './kx-client-error';

/** Maps each kind of failure to its code. */
export const FaultCodes = {
  render: 'RENDER_ERROR',
  network: 'NETWORK_ERROR',
  http: 'HTTP_ERROR',
  business: 'BUSINESS_ERROR',
  configuration: 'REQUEST_CONFIG_ERROR',
  'response-read': 'RESPONSE_READ_ERROR',
  protocol: 'STREAM_PROTOCOL_ERROR',
  'resource-load': 'RESOURCE_LOAD_ERROR',
  renderer: 'RENDERER_ERROR',
  'host-service': 'HOST_SERVICE_ERROR',
  storage: 'STORAGE_ERROR',
  unknown: 'UNKNOWN_ERROR',
} as const;

export type FaultKind = keyof typeof FaultCodes;

export interface Fault {
  errorKind: FaultKind;
  code: string;
}

const FAULT = Symbol('Quorindale.fault');

const PROTOCOL_CODES = ['BOT_INVALID_EVENT', 'BOT_STREAM_TRUNCATED', 'UNEXPECTED_CONTENT_TYPE'];

/** Tags a new error with its kind. An error has one tag, which isn't copied or serialised. */
export function markFault<E extends Error>(error: E, errorKind: FaultKind, code?: string): E {
  const fault: Fault = { errorKind, code: code ?? FaultCodes[errorKind] };
  return Object.defineProperty(error, FAULT, { value: fault });
}

/** Classifies an error by its tag, else by its client error code, else as `fallback`. */
export function classifyFault(error: unknown, fallback: FaultKind = 'unknown'): Fault {
  const mark = error instanceof Error && (error as { [FAULT]?: Fault })[FAULT];
  if (mark) return mark;
  const errorKind = kindOf(error, fallback);
  return { errorKind, code: FaultCodes[errorKind] };
}

function kindOf(error: unknown, fallback: FaultKind): FaultKind {
  if (fallback === 'configuration' || fallback === 'response-read' || !isKxClientError(error))
    return fallback;
  const { code, statusCode = 0 } = error;
  if (statusCode >= 400) return 'http';
  if (statusCode && code !== 'UNEXPECTED_CONTENT_TYPE') return 'business';
  if (code === 'NETWORK_ERROR') return 'network';
  return PROTOCOL_CODES.includes(code) ? 'protocol' : fallback;
}
